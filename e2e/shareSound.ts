import { afterAll, beforeAll } from "vitest";
import { type Sound, startSound } from "./sound";

/** One sound system for the tests of a file. Call it before `shareApplication`, and give that its `variables`. */
export function shareSound(): Pick<Sound, "speak" | "rehearse"> & { variables: Record<string, string> } {
  let sound: Sound;
  const variables = {};
  beforeAll(async () => {
    sound = await startSound();
    Object.assign(variables, sound.variables);
  });
  afterAll(() => sound?.stop());
  return {
    variables,
    speak: (voice, sentence) => sound.speak(voice, sentence),
    rehearse: (sentence) => sound.rehearse(sentence),
  };
}
