import type { Application, ApplicationResult } from "../records/applications";
import type { Based, FileReply, Nothing } from "./kinds";

/**
 * What several people write in a result, and when the chip got it, which tells one resume from another. All else is the
 * server's own, or made anew with the resume.
 */
type KnownResult = Pick<ApplicationResult, "resumeJson" | "applicationQuestions" | "applied" | "generatedAt">;

/** Null where the chip was empty. */
interface SeenResult {
  result: KnownResult | null;
}

interface Place {
  jobId: string;
  profileId: string;
}

interface OneApplication {
  application: Application;
}

/** Null clears the status. */
interface AppliedPatch {
  patch: { applied: boolean | null };
}

/** The results of the jobs, one for each job and profile. */
export interface ApplicationApi {
  "PUT /api/jobs/applications": {
    body: Place & { result: ApplicationResult } & Based<SeenResult>;
    reply: OneApplication;
  };
  "PUT /api/jobs/applications/batch": {
    body: { applications: Application[] };
    reply: { applications: Application[] };
  };
  "PATCH /api/jobs/applications/batch-applied": {
    body: AppliedPatch & { jobIds: readonly string[]; profileId?: string };
    reply: { applications: Application[] };
  };
  "PATCH /api/jobs/applications/:jobId/:profileId": { body: AppliedPatch; reply: OneApplication };
  "GET /api/jobs/applications/:jobId/:profileId": { reply: OneApplication };
  "DELETE /api/jobs/applications/:jobId/:profileId": { body: Nothing };
  "GET /api/jobs/applications/:jobId/:profileId/document": { reply: FileReply };
  /** With the document itself, or the preset that has it. */
  "PUT /api/jobs/applications/:jobId/:profileId/document-copy": {
    body: { result: ApplicationResult; fileName: string; mimeType: string } & Based<SeenResult> &
      ({ sourcePresetId: string; base64?: undefined } | { base64: string; sourcePresetId?: undefined });
    reply: OneApplication;
  };
}
