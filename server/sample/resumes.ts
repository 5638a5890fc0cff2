/*
 * Writes resumes and cover letters from a profile by fixed rules, so equal input gives equal text.
 * resumeOf splits the technologies into relevant ones and the rest, and the relevant ones then
 * drive the summary, the bullets, the skills and the letter. achievementsWith turns them into
 * sentences from a table, which are dealt out over the jobs.
 */
import type { JobRow } from "#lib/records/jobs";
import type { ResumeProfile } from "#lib/records/profiles";
import type { ResumeContent } from "#lib/records/resume";

/**
 * Turns the last comma into "and": Go, Kotlin, Kafka becomes "Go, Kotlin and Kafka", and a single
 * name stays as it is.
 */
const listed = (names: string[]) => names.join(", ").replace(/, ([^,]*)$/, " and $1");
const yearOf = (date: string) => /\d{4}/.exec(date)?.[0] ?? date;
/**
 * A full stop followed by a digit does not end a sentence, so "loads in 1.2 seconds" stays in one
 * piece. Text without any full stop comes back whole as one sentence.
 */
const sentencesOf = (text: string) =>
  text.match(/[^.]+(?:\.\d[^.]*)*\./g)?.map((part) => part.trim()) ?? [text];

/** A profile as a resume; for a posting, with what it asks for in the place where it is looked for. */
export function resumeOf(profile: ResumeProfile, job?: JobRow): ResumeContent {
  const { contact, fullName, techStackFocus } = profile;
  const [current, ...former] = profile.experience;
  const before = former.length > 0 ? `, before that at ${listed(former.map(({ company }) => company))}` : "";
  // Only a missing list falls back to the profile's own. A posting with an empty list leaves
  // relevant empty, and the sentences that need it are then dropped or replaced.
  const wanted = job?.techStack ?? techStackFocus;
  const shared = wanted.filter((name) => techStackFocus.includes(name));
  // At most three technologies that the profile lacks. For a profile with Go and Kafka and a
  // posting with Java, Go, Rust, C and Redis, shared is Go, learnt is Java, Rust and C, and Kafka
  // ends up in rest.
  const learnt = wanted.filter((name) => !techStackFocus.includes(name)).slice(0, 3);
  const relevant = [...shared, ...learnt];
  const rest = techStackFocus.filter((name) => !relevant.includes(name));
  const title = job?.jobTitle ?? current!.role;
  const achievements = achievementsWith(relevant);

  // Achievements are dealt out in pairs: with two jobs, numbers 0 and 1 go to the current one, 2
  // and 3 to the former, and 4 and 5 to the current one again. The stack line shrinks with age,
  // from eight names at most to seven, then six. Without a job, the spread at the end adds no
  // coverLetter key.
  return {
    name: fullName,
    headline: title,
    contact: { ...contact, portfolio: "", links: [] },
    // A bio holds what to say in an interview, not what to send.
    summary: [
      `${current!.role} at ${current!.company}${before}.`,
      ...(relevant.length > 0 ? [`At home with ${listed(relevant)}.`] : []),
    ],
    experience: profile.experience.map(({ role, company, location, start, end, products }, index) => ({
      roleTitle: role,
      companyName: company,
      location,
      workMode: index === 0 ? "Remote" : "Hybrid",
      dateRange: `${yearOf(start)} - ${yearOf(end)}`,
      bullets: [
        ...sentencesOf(products),
        ...achievements.filter((_, place) => Math.floor(place / 2) % profile.experience.length === index),
        ...(relevant.length > 0 ? [`Stack: ${relevant.slice(0, 8 - index).join(", ")}.`] : []),
      ],
    })),
    skills: [
      ...(relevant.length > 0 ? [{ category: "Most relevant", items: relevant }] : []),
      ...(rest.length > 0 ? [{ category: "Also", items: rest }] : []),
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

/** What somebody may have done with each kind of technology, the latest first. A "%" stands for those of the kind that a job asks for. */
const ACHIEVEMENTS: [kind: string, sentence: string][] = [
  ["OpenAI API|LangChain", "Built a support assistant on % that answers a third of all questions."],
  [
    "Go|Java|Kotlin|Python|TypeScript|Swift|Rust|C|C++|.NET|Node.js",
    "Wrote most of the team's new code in %, and mentored two colleagues who now own it.",
  ],
  [
    "PostgreSQL|Redis|SQL|Firebase|Pinecone",
    "Reworked the slowest queries in %, which halved the time that customers wait.",
  ],
  [
    "Kafka|Airflow|Apache Spark|dbt",
    "Moved the nightly jobs to %, so that figures are minutes old instead of a day.",
  ],
  ["Snowflake|BigQuery|Databricks", "Modelled the company's reporting in %, and cut its cost by a third."],
  ["AWS|Azure|Kubernetes|Docker|Linux", "Ran production on % for two years without a missed uptime target."],
  [
    "Terraform|Helm|Argo CD|Jenkins",
    "Replaced hand-made deployments with %: a release takes ten minutes, not an afternoon.",
  ],
  ["Prometheus|Grafana|Splunk", "Built the alerts and dashboards in % that halved the pages at night."],
  ["gRPC|GraphQL|REST API|FastAPI|Django", "Designed the interfaces (%) that four other teams build on."],
  [
    "React|Next.js|Redux|Vite|Tailwind CSS|CSS3",
    "Rebuilt the busiest screens with %; they load in half the time.",
  ],
  [
    "React Native|iOS|Android",
    "Shipped the mobile app (%) every two weeks, with 99.8% of its sessions free of crashes.",
  ],
  ["PyTorch|scikit-learn|MLflow|Pandas|OpenCV", "Trained and evaluated the models in production with %."],
  [
    "Playwright|Cypress|Selenium",
    "Covered the main journeys with % tests, which catch most faults before a release.",
  ],
  ["OWASP|Burp Suite", "Led the yearly security review with the help of %, and closed every finding."],
  ["Agile|Jira|Confluence", "Planned the work of a team of eight in two-week cycles (%)."],
];

function achievementsWith(technologies: string[]): string[] {
  return ACHIEVEMENTS.flatMap(([kind, sentence]) => {
    // Splitting first compares whole names, so "C" does not match inside "C++". Technologies of
    // one kind share a sentence, and the sentences follow the order of the table.
    const used = technologies.filter((name) => kind.split("|").includes(name));
    // Replaces the first "%" and no other, which keeps the "99.8%" in the sentence on mobile apps.
    // The placeholder must therefore come before any real percent sign. An empty array vanishes in
    // flatMap.
    return used.length > 0 ? sentence.replace("%", listed(used)) : [];
  });
}

function coverLetter({ fullName, experience }: ResumeProfile, job: JobRow, relevant: string[]) {
  // Relies on the latest job being first, and quotes just the opening sentence of its products.
  const { company, products } = experience[0]!;
  return {
    paragraphs: [
      `Dear ${job.companyName} team,`,
      `Your ${job.jobTitle} posting reads like a description of my last two years at ${company}. ${sentencesOf(products)[0]}`,
      relevant.length > 0
        ? `You ask for ${listed(relevant)}: I use them every day, and I know where they hurt.`
        : "I learn new tools quickly, and I like to write down what I learned.",
      "I would be glad to show you how I work in a conversation.",
      `Kind regards,\n${fullName}`,
    ],
  };
}
