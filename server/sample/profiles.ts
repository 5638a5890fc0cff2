/*
 * Holds the hand-written candidates that the sample workspace starts with, as short tuples instead
 * of full records. In sample.ts, addTeam runs each entry through profileRecord, which names the
 * tuple fields by position and adds ids, then through normalizeProfile, and stores the result for
 * the teammate named in owner. The wording matters as much as the shape: resumeOf cuts years,
 * sentences and technology names out of these strings to write resumes. Nothing here is computed,
 * so a change of text shows up directly in what is built from it.
 */
import type { EngineeringSegment } from "#lib/jobs/posting/catalogue";

/** Candidates of the sample workspace. Each row of a list is one entry, in the order of the fields above it. */
type Experience = [
  role: string,
  company: string,
  location: string,
  start: string,
  end: string,
  products: string,
];
/**
 * The location comes last here, but third in Experience. All fields are strings, so the compiler
 * accepts two swapped values; profileRecord would then store them under the wrong names.
 */
type Education = [degree: string, institution: string, start: string, end: string, location: string];

/**
 * profileRecord takes phone, address, fullName, experience and education apart and spreads the
 * remaining fields into the record. A new plain field therefore reaches normalizeProfile without a
 * change there, while a new list of tuples needs its own call of list to get field names and ids.
 */
export interface SampleProfile {
  /** E-mail name of the teammate who owns it. */
  owner: string;
  /**
   * Label of the profile, such as "Backend, payments". The person's own name is in fullName, so
   * one teammate can own several profiles that are told apart by this label.
   */
  name: string;
  /**
   * The contact handle is made from this: a leading "Dr. " is dropped, the rest is put in lower
   * case and the first space becomes a hyphen. Keep to one first name and one last name after the
   * title, because a second space would stay in the e-mail name and in the profile links.
   */
  fullName: string;
  /**
   * Two-letter country code. It is independent of address: the second entry has "US" here and
   * lives in Stockholm.
   */
  nationalityCode: string;
  /**
   * Hex colour with six digits. The entries below all use different ones, which keeps the profiles
   * distinguishable.
   */
  color: string;
  /**
   * Moves into the contact part of the record together with address, so it is not a top-level
   * field there.
   */
  phone: string;
  address: string;
  /**
   * Stays in the profile: resumeOf leaves it out and builds its summary from the experience
   * instead.
   */
  bio: string;
  /**
   * Compared by exact spelling with the technologies of a posting and with the kinds in
   * ACHIEVEMENTS of resumes.ts. "Postgres" would match neither "PostgreSQL" there nor a posting
   * that asks for it. The order counts too, since a resume without a posting lists the names as
   * they stand here.
   */
  techStackFocus: string[];
  /** What jobs the person applies for. */
  seeks: EngineeringSegment[];
  /**
   * Latest job first, and at least one: resumeOf takes the first row as the current job and the
   * others as former ones. Dates need a four-digit year or a word such as "Present", because "Mar
   * 2022" is shortened to "2022" and text without a year is kept whole. End each sentence of
   * products with a full stop, as each becomes a bullet and the first one also goes into the cover
   * letter.
   */
  experience: Experience[];
  /**
   * Dates are bare years, as resumeOf hands education on without shortening them the way it does
   * for jobs.
   */
  education: Education[];
  /**
   * May be left out, like the three lists below it; profileRecord turns a missing list into an
   * empty one.
   */
  certifications?: [name: string, detail: string][];
  /**
   * The period is one free text, such as "2021 to today", not a start and an end as in a job.
   */
  sideProjects?: [name: string, role: string, dateRange: string, detail: string][];
  publications?: [title: string, venue: string, date: string, detail: string][];
  volunteer?: [organization: string, role: string, start: string, end: string, detail: string][];
}

/**
 * The order is part of the data. addWork pairs the stored profiles with these entries by index,
 * and the first entry becomes the profile that is selected when the owner signs in. It also sets
 * the order in which profiles draw from the shared dice, so inserting one in the middle can change
 * the random results of those after it.
 */
export const SAMPLE_PROFILES: SampleProfile[] = [
  {
    owner: "mara",
    name: "Backend, payments",
    fullName: "Elena Markova",
    nationalityCode: "DE",
    color: "#22c55e",
    phone: "+49 30 5550 0142",
    address: "Berlin, Germany",
    bio: "Backend engineer who likes ledgers that balance. Nine years of payment and billing systems, the last four as the person others ask when money goes missing. Looks for a staff role, remote or in Berlin, and prefers small teams that own what they ship.",
    techStackFocus: ["Go", "Kotlin", "PostgreSQL", "Kafka", "Kubernetes", "gRPC", "Terraform", "AWS"],
    seeks: ["Backend", "DevOps", "Full Stack", "Data Engineering", "Applied AI", "Security", "Management"],
    experience: [
      [
        "Staff Backend Engineer",
        "Tidewater Pay",
        "Berlin, Germany",
        "Mar 2022",
        "Present",
        "Double-entry ledger that settles 4 million card payments a day. Led its split from the monolith, cut end-of-day reconciliation from six hours to eleven minutes, and wrote the on-call guide the company still uses.",
      ],
      [
        "Senior Backend Engineer",
        "Brightloom",
        "Berlin, Germany",
        "Aug 2018",
        "Feb 2022",
        "Subscription billing for 900 software companies: proration, dunning, tax in 31 countries. Built the event pipeline behind its revenue reports.",
      ],
      [
        "Software Engineer",
        "Sofia Data Works",
        "Sofia, Bulgaria",
        "Jul 2015",
        "Jul 2018",
        "Order and stock services of an online grocer, from the first thousand orders to forty thousand a day.",
      ],
    ],
    education: [["BSc Computer Science", "Sofia University", "2011", "2015", "Sofia, Bulgaria"]],
    certifications: [["Certified Kubernetes Application Developer", "Issued 2023"]],
    sideProjects: [
      [
        "pennywise",
        "Author",
        "2021 to today",
        "A small library for money arithmetic in Go, used by about 300 projects.",
      ],
    ],
  },
  {
    owner: "mara",
    name: "Frontend, design systems",
    fullName: "Noah Lindgren",
    nationalityCode: "US",
    color: "#06b6d4",
    phone: "+46 8 555 012 77",
    address: "Stockholm, Sweden",
    bio: "Frontend engineer between design and code. Cares about keyboards, contrast and load times. Open to product companies in Europe.",
    techStackFocus: ["TypeScript", "React", "Next.js", "Tailwind CSS", "GraphQL", "Playwright"],
    seeks: ["Frontend", "Full Stack", "Mobile"],
    experience: [
      [
        "Senior Frontend Engineer",
        "Fjordlight",
        "Stockholm, Sweden",
        "Jan 2021",
        "Present",
        "Design system of 70 components used by nine teams; the booking flow now loads in 1.2 seconds on a mid-range phone and passes its accessibility audit.",
      ],
      [
        "Frontend Engineer",
        "Papertrail Studio",
        "Gothenburg, Sweden",
        "Jun 2017",
        "Dec 2020",
        "Editor for interactive reports: collaborative text, charts and print export for newsrooms.",
      ],
    ],
    education: [
      ["MSc Interaction Design", "Chalmers University of Technology", "2015", "2017", "Gothenburg, Sweden"],
      ["BSc Information Technology", "Uppsala University", "2012", "2015", "Uppsala, Sweden"],
    ],
    volunteer: [
      ["Kodcentrum", "Mentor", "2019", "Present", "Teaches children of ten to thirteen their first program."],
    ],
  },
  {
    owner: "mara",
    name: "Machine learning, health",
    fullName: "Dr. Amara Nwosu",
    nationalityCode: "US",
    color: "#8b5cf6",
    phone: "+1 617 555 0168",
    address: "Boston, MA, United States",
    bio: "Machine learning scientist for medical images. Moves between papers and production, and writes models that clinicians can question.",
    techStackFocus: ["Python", "PyTorch", "FastAPI", "Docker", "AWS", "SQL"],
    seeks: ["Machine Learning", "Applied AI", "Data Engineering"],
    experience: [
      [
        "Lead Machine Learning Engineer",
        "Clearscan Health",
        "Boston, MA",
        "Sep 2020",
        "Present",
        "Triage of chest X-rays in 42 hospitals: 96 % sensitivity at a third of the former reading time. Leads a team of five and the monitoring of every model in use.",
      ],
      [
        "Research Scientist",
        "Harbor Institute for Imaging",
        "Cambridge, MA",
        "Jul 2017",
        "Aug 2020",
        "Segmentation of brain lesions from few labelled scans; two patents and the data set behind them.",
      ],
    ],
    education: [
      ["PhD Biomedical Engineering", "Boston University", "2012", "2017", "Boston, MA"],
      ["BEng Electrical Engineering", "University of Lagos", "2007", "2012", "Lagos, Nigeria"],
    ],
    publications: [
      [
        "Learning to segment from ten scans",
        "Journal of Medical Image Computing",
        "2020",
        "A method that needs a twentieth of the usual labels.",
      ],
    ],
  },
  {
    owner: "theo",
    name: "Platform, AWS",
    fullName: "Rafael Duarte",
    nationalityCode: "BR",
    color: "#f59e0b",
    phone: "+55 11 5550 0193",
    address: "São Paulo, Brazil",
    bio: "Platform engineer who measures his work by the pages nobody gets at night. Looks for a remote role with US hours.",
    techStackFocus: ["AWS", "Terraform", "Kubernetes", "Go", "Python", "Prometheus", "Grafana"],
    seeks: ["DevOps", "Security", "Backend"],
    experience: [
      [
        "Senior Platform Engineer",
        "Andorinha Logistics",
        "São Paulo, Brazil",
        "Apr 2020",
        "Present",
        "Delivery platform for 180 services: one command from commit to production, 40 % lower cloud costs, and a yearly availability of 99.98 %.",
      ],
      [
        "DevOps Engineer",
        "Verde Bank",
        "São Paulo, Brazil",
        "Feb 2016",
        "Mar 2020",
        "Moved the core of a digital bank from its own data centre to the cloud without a day of downtime.",
      ],
    ],
    education: [["BSc Information Systems", "University of São Paulo", "2011", "2015", "São Paulo, Brazil"]],
    certifications: [
      ["AWS Certified Solutions Architect, Professional", "Issued 2022"],
      ["Certified Kubernetes Administrator", "Issued 2021"],
    ],
  },
  {
    owner: "theo",
    name: "Data engineering",
    fullName: "Hana Sato",
    nationalityCode: "JP",
    color: "#ef4444",
    phone: "+1 206 555 0121",
    address: "Seattle, WA, United States",
    bio: "Data engineer with a soft spot for late events and honest dashboards.",
    techStackFocus: ["Python", "SQL", "Apache Spark", "Airflow", "Snowflake", "dbt", "Kafka"],
    seeks: ["Data Engineering", "Machine Learning", "Backend"],
    experience: [
      [
        "Data Engineer",
        "Cascade Outdoor",
        "Seattle, WA",
        "May 2019",
        "Present",
        "Warehouse and pipelines for 220 shops: demand forecasts by seven in the morning, and one definition of a sale for the whole company.",
      ],
      [
        "Analytics Engineer",
        "Pinegrove Insurance",
        "Portland, OR",
        "Jun 2016",
        "Apr 2019",
        "Claims reporting that replaced 140 spreadsheets.",
      ],
    ],
    education: [["BSc Statistics", "University of Washington", "2012", "2016", "Seattle, WA"]],
  },
  {
    owner: "priya",
    name: "Mobile, iOS first",
    fullName: "Owen Gallagher",
    nationalityCode: "GB",
    color: "#3b82f6",
    phone: "+353 1 555 0174",
    address: "Dublin, Ireland",
    bio: "Mobile engineer, eleven apps in the stores and one on a nationwide home screen.",
    techStackFocus: ["Swift", "Kotlin", "React Native", "GraphQL", "Firebase"],
    seeks: ["Mobile", "Frontend"],
    experience: [
      [
        "Lead iOS Engineer",
        "Greenline Transit",
        "Dublin, Ireland",
        "Oct 2019",
        "Present",
        "Tickets and live departures for 1.3 million riders; works underground, and opens in under a second.",
      ],
      [
        "Mobile Engineer",
        "Hearth & Co",
        "Cork, Ireland",
        "Jan 2015",
        "Sep 2019",
        "Home energy app for iOS and Android, from prototype to 400,000 households.",
      ],
    ],
    education: [
      ["BSc Software Development", "Munster Technological University", "2010", "2014", "Cork, Ireland"],
    ],
  },
];
