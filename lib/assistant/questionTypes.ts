/** The numbers are the wire's. */
export const QUESTION_TYPE = {
  general: 1,
  technical: 2,
  behavioral: 3,
  personal: 4,
  auto: 5,
  explanation: 6,
};

export const questionTypeOptions = [
  { value: QUESTION_TYPE.auto, label: "Auto detect" },
  { value: QUESTION_TYPE.general, label: "General" },
  { value: QUESTION_TYPE.technical, label: "Technical" },
  { value: QUESTION_TYPE.behavioral, label: "Behavioral/Cultural" },
  { value: QUESTION_TYPE.personal, label: "Personal" },
  { value: QUESTION_TYPE.explanation, label: "Explanation only" },
];

/** What a question can turn out to be. The other two types are ways to ask. */
export const detectedTypes = questionTypeOptions.filter(({ value }) => value < QUESTION_TYPE.auto);

export function questionTypeLabel(type: number): string {
  return questionTypeOptions.find(({ value }) => value === type)?.label ?? "Unknown";
}

export function questionTypeTextLabel(text: string | null): string | null {
  const word = text?.trim().toLowerCase();
  return detectedTypes.find(({ label }) => label.toLowerCase() === word)?.label ?? null;
}

const TYPE_SIGNS: readonly [RegExp, number][] = [
  [
    /system|architecture|scal|latency|throughput|database|api|code|debug|algorithm|performance|technical/i,
    QUESTION_TYPE.technical,
  ],
  [/culture|team|collaborat|conflict|feedback|behaviou?r|leadership|stakeholder/i, QUESTION_TYPE.behavioral],
  [/explain|walk me through|tell me about|what is|why did/i, QUESTION_TYPE.personal],
];

export function guessQuestionType(text: string): number {
  return TYPE_SIGNS.find(([signs]) => signs.test(text))?.[1] ?? QUESTION_TYPE.general;
}
