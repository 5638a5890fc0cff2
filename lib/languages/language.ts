export type Section = "work" | "profile" | "skills" | "education" | "certifications" | "others";

/** Words with commas between them. */
type Words = string;
/** A regular expression's text. */
type Pattern = string;

/**
 * What the built-in writer knows of a language. For another one, fill such a record in a file of its own, and name it in
 * `languages.ts`. No word of its sentences may depend on the gender of the person, the title or the company.
 */
export interface Language {
  /** They say nothing of a text's subject. Leave out those that say something in another language, such as "die". */
  smallWords: Words;
  /** The lines above the sections of a resume, each with all its names. */
  headings: Readonly<Record<Section, Words>>;
  /** In a form, the name of the field that says what was done: "Duties", "Main activities and responsibilities". */
  duties: Pattern;
  /** What no employer is told unasked. */
  untold: {
    /** Among the titles of jobs, behind its dates, what is none: "Parental leave", "Unemployed". */
    timeOff: Pattern;
    /** Anywhere else, and never what is somebody's work: why a job ended, pay, referees, one's own health and family. */
    lines: Pattern;
  };
  /** How resumes end: "I hereby declare". What stands below is a signature. */
  ends?: Pattern;
  /** "Present", as the end of a role that goes on. */
  untilNow: Pattern;
  /** Around the dates of a role: "seit" and "bis". The score reads English ones by itself. */
  spans?: Readonly<Record<"since" | "until", Pattern>>;

  /** "Tell me about yourself" */
  asksWhoYouAre: Pattern;
  /** "Why do you want to work here?", which no resume answers. */
  asksWhyHere: Pattern;
  /** "What experience do you have that fits this role?", "Why should we hire you?" */
  asksWhatYouBring: Pattern;
  /** "What experience do you have with": what follows is asked for, unless it is "this kind of work". */
  asksExperienceWith: Pattern;
  /** "What did you study?" */
  asksYourStudies: Pattern;
  asksWhereYouLive: Pattern;
  /** "How many years have you done this?", "Where have you worked?" */
  asksYourJobs: Pattern;

  /** How a letter begins that a model wrote: "Dear", "Hello". */
  greets: Pattern;
  /** What models leave open in a letter: "[Company]", "[Job title]", "[Your name]". */
  blanks: Readonly<Record<"company" | "jobTitle" | "own" | "name", Pattern>>;

  /** Nobody has named whom it is for. */
  greeting(company: string): string;
  /** Either may be "". */
  opening(title: string, company: string): string;
  /** Before a list of the person's own lines. */
  bringing: string;
  closing: string;
  regards: string;
  workExperience(years: number): string;
  /** Before their names. */
  skills: string;
  /** Before the title of the job that a resume is for. */
  targetRole: string;
}

export const counted = (one: string, many: string) => (count: number) =>
  `${count} ${count === 1 ? one : many}.`;
