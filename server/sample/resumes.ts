import type { JobRow } from "../../src/lib/records/jobs";
import type { ResumeProfile } from "../../src/lib/records/profiles";
import type { ResumeContent } from "../../src/lib/records/resume";

const listed = (names: string[]) => names.join(", ").replace(/, ([^,]*)$/, " and $1");
const yearOf = (date: string) => /\d{4}/.exec(date)?.[0] ?? date;
const sentencesOf = (text: string) =>
  text.match(/[^.]+(?:\.\d[^.]*)*\./g)?.map((part) => part.trim()) ?? [text];

/** A profile as a resume; for a posting, with what it asks for in the place where it is looked for. */
export function resumeOf(profile: ResumeProfile, job?: JobRow): ResumeContent {
  const { contact, fullName, techStackFocus, bio = "" } = profile;
  const [current] = profile.experience;
  const wanted = job?.techStack ?? techStackFocus;
  const shared = wanted.filter((name) => techStackFocus.includes(name));
  const learnt = wanted.filter((name) => !techStackFocus.includes(name)).slice(0, 3);
  const relevant = [...shared, ...learnt];
  const rest = techStackFocus.filter((name) => !relevant.includes(name));
  const title = job?.jobTitle ?? current.role;

  return {
    name: fullName,
    headline: title,
    contact: { ...contact, portfolio: "", links: [] },
    summary: [
      bio,
      ...(relevant.length > 0
        ? [`At home with ${listed(relevant)}, and with distributed systems that have to stay up.`]
        : []),
    ],
    experience: profile.experience.map(({ role, company, location, start, end, products }, index) => ({
      roleTitle: role,
      companyName: company,
      location,
      workMode: index === 0 ? "Remote" : "Hybrid",
      dateRange: `${yearOf(start)} - ${yearOf(end)}`,
      bullets: [
        ...sentencesOf(products),
        ...relevant.filter((_, place) => place % profile.experience.length === index).map(bulletAbout),
        ...(relevant.length > 0 ? [`Daily tools: ${listed(relevant.slice(0, 8 - index))}.`] : []),
      ],
    })),
    skills: [
      ...(relevant.length > 0 ? [{ category: "Most relevant", items: relevant }] : []),
      { category: "Also", items: rest },
      { category: "Ways of working", items: ["Mentoring", "Code review", "Communication", "Collaboration"] },
    ],
    education: profile.education,
    certifications: profile.certifications,
    publications: profile.publications,
    sideProjects: profile.sideProjects,
    volunteer: profile.volunteer,
    ...(job && { coverLetter: coverLetter(profile, job, relevant) }),
  };
}

const BULLETS = [
  (name: string) => `Introduced ${name}, wrote the guide to it, and runs the monthly ${name} clinic.`,
  (name: string) => `Built and ran three services on ${name}; cut the bill for ${name} by a third.`,
  (name: string) =>
    `Replaced fragile scripts with ${name}, and mentored two colleagues who now own our ${name} code.`,
];
const bulletAbout = (name: string) => BULLETS[name.length % BULLETS.length](name);

function coverLetter({ fullName, experience }: ResumeProfile, job: JobRow, relevant: string[]) {
  const [{ company, products }] = experience;
  return {
    paragraphs: [
      `Dear ${job.companyName} team,`,
      `Your posting for a ${job.jobTitle} reads like a description of my last two years at ${company}. ${sentencesOf(products)[0]}`,
      relevant.length > 0
        ? `You ask for ${listed(relevant)}: I use them every day, and I know where they hurt.`
        : "I learn new tools quickly, and I like to write down what I learned.",
      "I would be glad to show you how I work in a conversation.",
      `Kind regards,\n${fullName}`,
    ],
  };
}
