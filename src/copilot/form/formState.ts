/** What the assistant is prepared from: filled from the active interview, then the person's to edit. */
export interface FormFields {
  meetingType: string;
  companyName: string;
  /** Language codes; never empty. */
  selectedInterviewLanguages: readonly string[];
  assistLanguage: string;
  answerLanguage: string;
  candidateProfileText: string;
  jobDescription: string;
  personalNote: string;
  /** Also edited in the agent panel, during the call. */
  manualExtraContext: string;
}

/** With what comes into the form by itself. */
export interface FormState extends FormFields {
  showResumePreviewColumn: boolean;
  /** The personal note as it was filled in. */
  givenNote: string;
  /** Empty when no project is linked to the interview. */
  linkedProjectName: string;
}

export const emptyFields: FormFields = {
  meetingType: "Initial Screen",
  companyName: "",
  selectedInterviewLanguages: ["en"],
  assistLanguage: "en",
  answerLanguage: "en",
  candidateProfileText: "",
  jobDescription: "",
  personalNote: "",
  manualExtraContext: "",
};

export const initialForm: FormState = {
  ...emptyFields,
  showResumePreviewColumn: false,
  givenNote: "",
  linkedProjectName: "",
};
