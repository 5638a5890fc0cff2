import { createContext, useContext } from "react";
import type { JobsInputs } from "./jobsInputs";

/** The one context of the jobs view. Its value never changes: what does is in the stores that it holds. */
export const JobsContext = createContext<JobsInputs | null>(null);

export function useJobs(): JobsInputs {
  const jobs = useContext(JobsContext);
  if (!jobs) throw new Error("Pieces of the jobs view stand inside its JobsContext.");
  return jobs;
}
