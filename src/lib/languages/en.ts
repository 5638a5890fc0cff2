import { counted, type Language } from "./language";

export const en: Language = {
  smallWords: `a, about, all, an, and, any, are, as, at, be, been, but, by, can, could, did, do, does, for, from, had, has, have, he,
    her, his, how, if, in, into, is, it, its, my, no, not, of, on, or, our, out, over, she, so, some, such, than, that, the, their,
    them, then, there, these, they, this, those, through, to, up, us, was, we, were, what, when, where, which, while, who, will,
    with, would, you, your`,
  headings: {
    work: `experience, work experience, working experience, professional experience, relevant experience, other experience,
      clinical experience, teaching experience, employment, employment history, work history, career history,
      professional background, career, jobs`,
    profile: "profile, professional profile, summary, professional summary, career summary, about, about me",
    skills: `skills, key skills, core skills, technical skills, skill summary, competencies, core competencies, areas of expertise,
      tools, technologies`,
    education: "education, academic background, qualifications, studies, training, school",
    certifications:
      "certifications, certificates, licenses, licences, licensure, credentials, admissions, bar admissions",
    others: `contact, contact details, objective, career objective, references, interests, hobbies, languages, awards, honors,
      achievements, projects, publications, research, volunteering, volunteer experience, volunteer work, personal details,
      personal information, personal profile, personal data, personal, declaration, activities, memberships`,
  },
  untilNow: "present|current(?:ly)?|now|today|ongoing|to date",
  asksWhoYouAre: String.raw`\b(?:about|introduce|describe) yourself\b`,
  asksWhyHere: [
    String.raw`\bwhy (?:us|here|this|our)\b`,
    String.raw`\bwhy\b.{0,60}\b(?:interest\w*|appl(?:y|ied|ying)|(?:want|like|love) (?:to (?:work|join|be|become|come)|this|the|our)|joining)\b`,
    String.raw`\binterested in (?:this|the|our|us|working|joining)\b`,
    String.raw`\bwhat\b.{0,20}\b(?:interests|attract(?:s|ed)|excites|appeal(?:s|ed)|draws|drew) (?:to )?you\b`,
    String.raw`\bwhat (?:made|makes|motivates|motivated) you (?:want|apply|to apply|interested)\b`,
  ].join("|"),
  asksWhatYouBring:
    "(?:relevant|what) experience|fits? (?:this|the|our)|(?:strong|good|right) fit|hire you|strengths?|qualified|first 90 days",
  asksExperienceWith: "experience.{0,30} with(?! (?:this|these|such|similar|our|your) )",
  asksYourStudies: "education|degree|stud(?:y|ied|ies)|universit(?:y|ies)",
  greets: "dear|hello|hi|greetings|good (?:day|morning|afternoon)",
  blanks: {
    company: "company|employer",
    jobTitle: "job title|position|role",
    own: "your|my|full|first|candidate|applicant",
    name: "name",
  },
  greeting: (company) => (company ? `Dear ${company} hiring team,` : "Dear Hiring Manager,"),
  opening: (title, company) =>
    `I am applying for ${title ? `the ${title} role` : "the open role"}${company && ` at ${company}`}.`,
  bringing: "This is what I bring:",
  closing: "I would be glad to talk with you about it. Thank you for your time.",
  regards: "Sincerely,",
  workExperience: counted("year of work experience", "years of work experience"),
  skills: "Skills:",
  targetRole: "Target role:",
};
