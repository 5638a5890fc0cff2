import { afterAll, expect, test } from "vitest";
import { endInterview } from "./copilot";
import { INTERVIEW, startInterviewModel } from "./interview";
import { startRecogniser } from "./recogniser";
import { holdInterview, openCall } from "./rehearsal";
import { shareApplication } from "./shareApplication";
import { shareSound } from "./shareSound";
import { enterSample, press } from "./user";

const recogniser = await startRecogniser();
const model = await startInterviewModel();
afterAll(async () => {
  recogniser.stop();
  await model.stop();
});
const sound = shareSound();
const application = shareApplication({
  sample: true,
  variables: sound.variables,
  serverArgs: [...model.serverArgs, ...recogniser.serverArgs],
  serverVariables: { ...model.serverVariables, ...recogniser.serverVariables },
});

test.each(["by hand", "automatically"] as const)(
  "in an interview each question has its answer %s, nothing wrong stands unmarked, and what is read stands still",
  // It is held aloud, and takes three minutes on a busy machine.
  { timeout: 480_000 },
  async (mode) => {
    const { page } = application.current;
    if (mode === "by hand") await enterSample(application.current);
    const stage = { application: application.current, sound, recogniser };
    const overlay = await openCall(stage, mode);
    const verdicts = await holdInterview(stage, overlay, mode, INTERVIEW);
    for (const { topic, stood, rightAfterMs, movedPx, isWithoutPicture } of verdicts) {
      const picture = isWithoutPicture ? ", without its picture" : "";
      console.log(
        `${mode} · ${topic}: ${stood}, there after ${rightAfterMs} ms, moved by ${movedPx} px${picture}`,
      );
    }

    // How soon it is there is for the model and the machine to say.
    expect(verdicts.filter(({ stood }) => stood !== "right" && stood !== "coming")).toEqual([]);
    expect(verdicts.filter(({ movedPx }) => movedPx > 2)).toEqual([]);
    expect(verdicts).toHaveLength(INTERVIEW.filter(({ asks }) => asks).length);
    await press(page, "Toggle external answer overlay");
    await endInterview(page);
  },
);
