/** Choices of the bars around the job list. The empty value stands for "no choice made yet". */
export const BATCH_EXPORT_FORMAT_OPTIONS = [
  { value: "", label: "Format" },
  { value: "pdf", label: "PDF" },
  { value: "docx", label: "DOCX" },
] as const;

export const BATCH_APPLIED_STATUS_OPTIONS = [
  { value: "", label: "Status" },
  { value: "applied", label: "Applied" },
  { value: "not-applied", label: "Not applied" },
] as const;

export const ROWS_PER_PAGE_OPTIONS = ["5", "10", "20", "100"].map((rows) => ({ value: rows, label: rows }));
