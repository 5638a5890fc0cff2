/** What is written around a resume: the cover letter, and the answers to an application's questions. */
import type { ApplicationWritingApi } from "#lib/api/ai";
import { resumeHasContent } from "#lib/resume/content";
import type { JobChatMessage } from "#lib/resume/questions";
import { asList, asRecord, asText, firstText, trimmedText } from "#lib/values";
import { MOST_QUESTIONS, whileAsked } from "../ai/ai";
import { coverLetterTask, type LetterInput } from "../ai/application/coverLetter";
import { jobChatTask } from "../ai/application/jobChat";
import type { Member } from "../data";
import { refuse } from "../frame/refusals";
import { requireProfile, requireRole } from "../frame/rights";
import type { Server } from "../frame/server";
import { findJob } from "./jobs/jobRecords";

/** The window sends the whole conversation each time; a model is given its end. */
const MOST_REMEMBERED_MESSAGES = 40;

/** As long as a stored posting may be, and a pasted question or a name will never be. */
const LONGEST_TEXTS = { jobDescription: 200_000, content: 200_000, jobTitle: 5000, companyName: 5000 };

function readResume({ resumeJson }: { readonly resumeJson?: unknown }) {
  const resume = asRecord(resumeJson);
  if (!resumeHasContent({ resumeJson: resume })) throw refuse(400, "There is no resume to write from.");
  return resume;
}

function readMessages(value: unknown): JobChatMessage[] {
  return asList(value)
    .map(asRecord)
    .map(
      ({ role, content }): JobChatMessage => ({
        role: role === "user" ? role : "assistant",
        content: trimmedText(content),
      }),
    )
    .filter(({ role, content }) => content && (role === "user" || !content.startsWith("Error:")))
    .slice(-MOST_REMEMBERED_MESSAGES);
}

export function applicationWritingRoutes(server: Server): void {
  const { routes, data, ai } = server;

  /** By the ids of a job, a profile and one of its presets, or with all of it sent along. */
  const readLetterInput = (member: Member, body: Record<string, unknown>): LetterInput => {
    const [jobId, profileId, id] = [body.jobId, body.profileId, body.presetId].map(trimmedText);
    if (!jobId || !profileId || !id) {
      requireRole(member, "kestrova", "create");
      const [jobTitle, companyName] = [asText(body.jobTitle), asText(body.companyName)];
      return { resume: readResume(body), jobTitle, companyName, jobDescription: asText(body.jobDescription) };
    }
    const { orgId } = member;
    const profile = requireProfile(data, member, profileId, "kestrova", "create");
    const { jobTitle = "", companyName = "", jobDescription } = findJob(server, orgId, jobId).row;
    const preset = data.presets.find({ orgId, profileId, id });
    if (!preset) throw refuse(404, "This preset is no longer there.");
    // Of an uploaded PDF only the text is known, and not whose name stands in it.
    const ownName = preset.kind === "kestrova_json" && preset.resumeJson.name;
    const resume = { ...preset.resumeJson, name: firstText(ownName, profile.fullName, profile.name) };
    return { resume, jobTitle, companyName, jobDescription };
  };

  routes.member<ApplicationWritingApi>(
    {
      async "POST /api/ai/cover-letter/tailor"({ member, body, ...call }) {
        const input = readLetterInput(member, asRecord(body));
        if (!input.jobDescription.trim()) throw refuse(400, "Add the job's description first.");
        const paragraphs = await ai.run(coverLetterTask, input, whileAsked(call));
        return { data: { coverLetter: { paragraphs } } };
      },
      async "POST /api/ai/chat"({ member, body, ...call }) {
        requireRole(member, "kestrova", "read");
        const history = readMessages(body.messages);
        const last = history.pop();
        if (last?.role !== "user") throw refuse(400, "Ask a question first.");
        const jobDescription = asText(body.jobDescription);
        const input = { resume: readResume(body), jobDescription, history, question: last.content };
        return { data: { reply: await ai.run(jobChatTask, input, whileAsked(call)) } };
      },
    },
    {
      "POST /api/ai/cover-letter/tailor": {
        storesNothing: true,
        atOnce: MOST_QUESTIONS,
        most: LONGEST_TEXTS,
      },
      "POST /api/ai/chat": { storesNothing: true, atOnce: MOST_QUESTIONS, most: LONGEST_TEXTS },
    },
  );
}
