/*
 * Sample resumes as plain data, each putting a different strain on the layouts: little content,
 * usual content, many sections, texts too long for a line, and several scripts. Larger samples
 * reuse the parts of smaller ones, and resultOf wraps a resume into the record that the render
 * functions take. The objects are shared by their importers and partly by one another, so a
 * renderer or test must not modify them. Tests rely on details of the content: the sparse resume
 * names no work mode, for example, and one test checks that none is printed.
 */
import type { ApplicationResult } from "#lib/records/applications";
import type { ResumeContent } from "#lib/records/resume";

/** One role, little else. */
export const sparseResume: ResumeContent = {
  name: "Ana Lima",
  headline: "Support Engineer",
  contact: { email: "ana.lima@example.com", phone: "+1 555 0100" },
  summary: ["Helps customers of a payment service, by mail and on the phone."],
  experience: [
    {
      roleTitle: "Support Engineer",
      companyName: "Paywell",
      dateRange: "03/2023 ~ Present",
      bullets: ["Answers 40 tickets a day with a satisfaction rate of 97%."],
    },
  ],
  skills: [{ category: "Tools", items: ["Zendesk", "SQL"] }],
};

/** What a tailored resume usually holds: about two pages. */
export const normalResume: ResumeContent = {
  name: "Jordan Whitfield",
  headline: "Senior Full Stack Engineer",
  contact: {
    address: "Austin, TX",
    phone: "+1 512 555 0143",
    email: "jordan.whitfield@example.com",
    linkedin: "linkedin.com/in/jordanwhitfield",
    github: "github.com/jwhitfield",
    portfolio: "jwhitfield.example.com",
  },
  summary: [
    "Full stack engineer with nine years of building payment and logistics platforms in TypeScript, React and Go.",
    "Led teams of up to six, cut infrastructure cost by a third and shipped features that move 2 million orders a month.",
  ],
  experience: [
    {
      roleTitle: "Senior Full Stack Engineer",
      companyName: "Northwind Logistics",
      location: "Austin, TX",
      workMode: "Hybrid",
      dateRange: "04/2021 ~ Present",
      bullets: [
        "Designed an event-driven order pipeline on Kafka and Go that processes 2 million orders a month with a p95 latency under 120 ms.",
        "Led the move of a monolithic React application to a module federation of eight teams, which cut release time from two weeks to one day.",
        "Introduced contract tests between 14 services and brought escaped defects down by 45%.",
        "Mentored four engineers, two of whom now lead teams of their own.",
        "Built a cost dashboard that found 310,000 dollars of unused cloud capacity in its first quarter.",
      ],
    },
    {
      roleTitle: "Full Stack Engineer",
      companyName: "Brightpay",
      location: "Denver, CO",
      workMode: "Remote",
      dateRange: "06/2018 ~ 03/2021",
      bullets: [
        "Built the card dispute workflow in Node.js and PostgreSQL, used by 900 support agents in three countries.",
        "Rewrote the reporting API with keyset pagination and materialized views: the slowest report went from 48 s to 0.9 s.",
        "Set up continuous delivery with preview environments for every pull request.",
        "Took part in the PCI DSS audits of 2019 and 2020 as the technical owner of tokenization.",
      ],
    },
    {
      roleTitle: "Software Engineer",
      companyName: "Atlas Media",
      location: "Chicago, IL",
      dateRange: "07/2015 ~ 05/2018",
      bullets: [
        "Developed video ingestion services in Java that handle 30,000 uploads a day.",
        "Wrote the accessibility guide of the design system and brought the player to WCAG 2.1 AA.",
        "Automated the weekly release notes, which saved the product team six hours a week.",
      ],
    },
  ],
  skills: [
    { category: "Languages", items: ["TypeScript", "JavaScript", "Go", "Java", "SQL", "Python"] },
    { category: "Frontend", items: ["React", "Next.js", "Redux", "Tailwind CSS", "Storybook", "Playwright"] },
    { category: "Backend", items: ["Node.js", "Fastify", "GraphQL", "gRPC", "Kafka", "PostgreSQL", "Redis"] },
    { category: "Cloud", items: ["AWS", "Terraform", "Kubernetes", "Docker", "GitHub Actions", "Datadog"] },
  ],
  education: [
    {
      institution: "University of Illinois",
      degree: "B.Sc. Computer Science",
      start: "2011",
      end: "2015",
      location: "Urbana-Champaign, IL",
    },
  ],
  certifications: [
    { name: "AWS Certified Solutions Architect", detail: "Professional, 2023" },
    { name: "Certified Kubernetes Application Developer", detail: "2022" },
  ],
  coverLetter: {
    paragraphs: [
      "Dear Hiring Manager,",
      "your posting asks for someone who has taken a logistics platform through a tenfold growth. That is the work of my last four years at Northwind Logistics, where I designed the pipeline that now carries two million orders a month.",
      "I would bring the same care to your routing service: clear contracts between teams, measured latency, and releases that nobody has to stay up for.",
      "I look forward to talking with you.",
      "Best regards,\nJordan Whitfield",
    ],
  },
};

/** Two full pages in the default layout. */
export const twoPageResume: ResumeContent = {
  ...normalResume,
  experience: [...normalResume.experience!, ...normalResume.experience!, ...normalResume.experience!],
};

/**
 * A pool of eight bullets from which the roles of fullResume draw. The first role uses the array
 * itself, and the others take copies of six, six and four entries by position, which makes 24
 * bullets in total. The third entry, with its long web address, falls into all four selections, so
 * the breaking of a long word is met in each of those roles. A bullet added at the end reaches
 * just the first role. Removing or moving one shifts what the slices contain, and with it the page
 * breaks, without a type error.
 */
const manyBullets = [
  "Owned the architecture of a multi-region trading platform with 99.995% availability, from the first design document to the post-incident reviews, and presented it to the board twice a year.",
  "Replaced nightly batch jobs by streaming pipelines, so that risk figures are now four seconds old instead of fourteen hours, at 60% of the former cost.",
  "Negotiated and integrated three market data vendors behind one schema; documentation at https://docs.example.com/market-data/integration-guide/version-4/index.html.",
  "Introduced error budgets and on-call training for 38 engineers in Warsaw, Lisbon and Singapore.",
  "Hired eleven engineers and wrote the interview guide that the whole department uses today.",
  "Reduced the build time of the monorepo from 52 to 7 minutes with remote caching and test selection.",
  "Led the response to a major storage failure: no data lost, service restored in 41 minutes.",
  "Published internal courses on distributed systems, attended by more than 300 colleagues.",
];

/** Every section, long texts, letters of many alphabets, and more than a first page's rail can hold. */
export const fullResume: ResumeContent = {
  name: "Łukasz Aleksander Wójcik-Żółkiewski",
  headline: "Principal Platform Engineer and Engineering Manager for Trading Systems",
  contact: {
    address: "ul. Świętokrzyska 31/33, 00-049 Warszawa, Poland",
    phone: "+48 22 555 01 43",
    email: "lukasz.wojcik.zolkiewski@engineering.example.com",
    linkedin: "https://www.linkedin.com/in/lukasz-wojcik-zolkiewski",
    github: "https://github.com/lwojcik-zolkiewski",
    portfolio: "https://wojcik.example.com",
    links: [
      { label: "Blog", url: "https://blog.wojcik.example.com/distributed-systems" },
      { label: "Talks", url: "https://talks.example.com/speakers/lukasz-wojcik" },
    ],
  },
  summary: [
    "Principal engineer with 18 years in trading, payments and telecommunications, at home in Go, Rust, Java and TypeScript.",
    "Builds platforms that hundreds of engineers rely on, and the teams that run them.",
    "Работал с командами в Москве и Санкт-Петербурге, συνεργάστηκε με ομάδες στην Αθήνα, and speaks at conferences in four languages.",
  ],
  experience: [
    {
      roleTitle: "Principal Platform Engineer and Engineering Manager, Trading Systems",
      companyName: "Międzynarodowa Giełda Towarowa",
      location: "Warszawa, Poland and Singapore",
      workMode: "Hybrid",
      dateRange: "January 2019 ~ Present",
      bullets: manyBullets,
    },
    {
      roleTitle: "Staff Engineer",
      companyName: "Σύστημα Πληρωμών",
      location: "Αθήνα, Greece",
      workMode: "On-site",
      dateRange: "02/2014 ~ 12/2018",
      bullets: manyBullets.slice(1, 7),
    },
    {
      roleTitle: "Senior Software Engineer",
      companyName: "ТелекомСервис",
      location: "Санкт-Петербург",
      dateRange: "09/2010 ~ 01/2014",
      bullets: manyBullets.slice(2, 8),
    },
    {
      roleTitle: "Software Engineer",
      companyName: "Kanto Systems 関東システム",
      location: "Tokyo, Japan",
      workMode: "On-site",
      dateRange: "04/2007 ~ 08/2010",
      bullets: manyBullets.slice(0, 4),
    },
    { roleTitle: "Intern", companyName: "Bałtyk Software", dateRange: "2006", bullets: [] },
  ],
  skills: [
    "Languages: Go, Rust, Java, Kotlin, TypeScript, Python, C++, SQL, Bash",
    "Distributed systems: Kafka, Pulsar, Flink, Raft, CRDTs, gRPC, Protocol Buffers, event sourcing, CQRS",
    "Data: PostgreSQL, CockroachDB, ClickHouse, Cassandra, Redis, Elasticsearch, Snowflake, dbt, Airflow",
    "Cloud and platform: AWS, Google Cloud, Kubernetes, Terraform, Pulumi, Helm, Argo CD, Istio, Envoy, Cilium",
    "Observability: OpenTelemetry, Prometheus, Grafana, Loki, Tempo, Honeycomb, PagerDuty",
    "Frontend: React, Next.js, Svelte, D3, WebGL, Storybook, Playwright",
    "Security: OAuth 2.0, OpenID Connect, Vault, SPIFFE, threat modelling, SOC 2, ISO 27001",
    "Quality: property-based testing, contract testing, chaos engineering, load testing with k6, fuzzing",
    "Leadership: hiring, mentoring, architecture reviews, incident command, budgeting, vendor negotiation",
    "Domain knowledge: order matching, clearing, settlement, market data, risk models, FIX protocol, ISO 20022",
    "Spoken languages: Polish, English, Russian, Greek, basic Japanese",
    "Tools: Git, Bazel, Nix, Jira, Confluence, Miro, Figma, Linear, Notion, Backstage",
  ].map((line) => {
    // Each line holds a category and its items in one string, which keeps twelve groups readable
    // above. The separator is a colon with a space, and just the first two parts are used, so a
    // second ": " in a line would silently cut off the rest. "Observability: OpenTelemetry,
    // Prometheus, Grafana, Loki, Tempo, Honeycomb, PagerDuty" gives the category "Observability"
    // and one string with seven names.
    const [category, items] = line.split(": ");
    // A comma with a space divides the items, so a single skill can't contain one. The exclamation
    // mark tells the compiler that the second part exists. It does for the lines above, but a line
    // without ": " would throw while this module loads, and every test that imports it would fail
    // with it.
    return { category, items: items!.split(", ") };
  }),
  education: [
    {
      institution: "Politechnika Warszawska",
      degree: "M.Sc. Computer Science, with distinction",
      start: "2002",
      end: "2007",
      location: "Warszawa",
    },
    { degree: "Exchange year, Distributed Systems", start: "2005", end: "2006", location: "Kyoto" },
  ],
  certifications: [
    { name: "Certified Kubernetes Administrator", detail: "Cloud Native Computing Foundation, 2024" },
    { name: "AWS Certified Solutions Architect", detail: "Professional" },
    { name: "Certified Information Systems Security Professional" },
    { detail: "Professional Scrum Master II" },
  ],
  publications: [
    {
      title: "Bounded staleness in cross-region order books",
      venue: "Journal of Financial Systems Engineering",
      date: "2023",
      detail:
        "Shows how to keep two order books within four milliseconds of each other without a global lock.",
    },
    { title: "Error budgets for exchanges", venue: "SRE Conference", date: "2021" },
  ],
  research: [
    {
      title: "Consensus under partial synchrony",
      organization: "Politechnika Warszawska",
      dateRange: "2006 ~ 2007",
      detail: "Master's thesis, awarded the faculty prize.",
    },
  ],
  sideProjects: [
    {
      name: "kolejka",
      role: "Author",
      url: "https://github.com/lwojcik-zolkiewski/kolejka",
      dateRange: "2018 ~ Present",
      detail: "A persistent queue in Rust with 4,200 stars and 60 contributors.",
    },
  ],
  portfolio: [
    {
      label: "Trading floor dashboard",
      url: "https://wojcik.example.com",
      detail: "Live demo and write-up.",
    },
  ],
  volunteer: [
    {
      organization: "Koduj dla Polski",
      role: "Mentor",
      start: "2016",
      end: "Present",
      location: "Warszawa",
      detail: "Teaches programming to career changers on Saturdays.",
    },
  ],
  coverLetter: {
    paragraphs: [
      "To the hiring manager of Giełda Papierów Wartościowych,",
      "Z przyjemnością aplikuję na stanowisko głównego inżyniera. С уважением отношусь к вашей команде, και θα χαρώ να μιλήσουμε.",
      "Sincerely,\n\n\n\nŁukasz Wójcik-Żółkiewski",
    ],
  },
};

/** Names, words and addresses that fit no line, and roles that lack a part. */
export const unwieldyResume: ResumeContent = {
  name: "Maximiliane-Alexandra Freifrau von Hohenzollern-Sigmaringen-Wittgenstein",
  headline:
    "Senior Vice President for International Infrastructure, Platform Engineering and Developer Experience",
  contact: {
    address: "Llanfairpwllgwyngyllgogerychwyrndrobwllllantysiliogogogoch, Wales, United Kingdom",
    phone: "+44 (0) 1248 555 0143 ext. 12345",
    email: "maximiliane-alexandra.von.hohenzollern@international-infrastructure.example.com",
    links: [{ label: "Talks", url: "https://talks.example.com/speakers/maximiliane?year=2024&lang=en#top" }],
  },
  summary: ["Donaudampfschifffahrtselektrizitätenhauptbetriebswerkbauunterbeamtengesellschaftsvorsitzende."],
  experience: [
    {
      roleTitle: "Senior Vice President for International Infrastructure and Developer Experience",
      companyName: "Rindfleischetikettierungsüberwachungsaufgabenübertragungsgesellschaft mbH & Co. KGaA",
      location: "Frankfurt am Main, Hessen, Germany",
      workMode: "Hybrid (three days in the office)",
      dateRange: "September 2019 ~ December 2023 (parental leave 2021)",
      bullets: [`https://example.com/${"a-very-long-path/".repeat(12)}`, "W".repeat(150), "Short."],
    },
    { companyName: "No Title Ltd", dateRange: "2018", bullets: ["One."] },
    { roleTitle: "Only a title", bullets: [] },
    { roleTitle: "Barista", dateRange: "2015 ~ 2016", bullets: [] },
  ],
  skills: [
    {
      category: "Programming languages, frameworks, libraries and all else that a name can list",
      items: ["Go"],
    },
    { items: ["Rust", "SQL"] },
  ],
};

/** Vietnamese, Japanese, Chinese and Korean. */
export const asianResume: ResumeContent = {
  name: "Nguyễn Thị Ánh Tuyết",
  headline: "Kỹ sư phần mềm",
  contact: {
    address: "Thành phố Hồ Chí Minh",
    email: "tuyet@example.com",
    linkedin: "linkedin.com/in/tuyết",
  },
  summary: ["Mười năm kinh nghiệm xây dựng hệ thống phân tán cho ngân hàng và thương mại điện tử."],
  experience: [
    {
      roleTitle: "ソフトウェアエンジニア",
      companyName: "株式会社関東システム",
      location: "東京都千代田区",
      dateRange: "2020年4月 ~ 現在",
      bullets: [
        "分散システムの設計と実装を担当し、毎日二百万件の注文を処理するプラットフォームを構築しました。「品質」を最優先にしています。",
      ],
    },
    {
      roleTitle: "软件工程师",
      companyName: "北京科技有限公司",
      dateRange: "2017 ~ 2020",
      bullets: [
        "负责后端服务的开发与维护,优化数据库查询性能,使响应时间缩短了百分之六十,并用 TypeScript 和 React 重写了前端。",
      ],
    },
    {
      roleTitle: "소프트웨어 엔지니어",
      companyName: "서울 테크",
      location: "서울특별시",
      dateRange: "2014 ~ 2017",
      bullets: [
        "대규모 결제 시스템을 설계하고 운영했으며, 하루 평균 이백만 건의 거래를 안정적으로 처리했습니다.",
      ],
    },
  ],
  skills: [{ category: "Ngôn ngữ", items: ["Tiếng Việt", "日本語", "中文", "한국어"] }],
};

/** Armenian and Georgian, with the signs and emoji that people like to set before a line. */
export const decoratedResume: ResumeContent = {
  name: "Արամ Խաչատրյան",
  headline: "★ Support Engineer 🚀",
  contact: {
    address: "📍 Երևան",
    phone: "📞 +374 10 555 010",
    email: "✉ aram@example.com",
    linkedin: "🔗 linkedin.com/in/aram",
  },
  summary: ["✓ Reliable ✓ Quick ► Answers in ≤ 2 hours"],
  experience: [
    {
      roleTitle: "პროგრამისტი ★",
      companyName: "თბილისის ბანკი",
      location: "☎ თბილისი",
      dateRange: "2019 ► 2024",
      bullets: ["✅ Halved waiting times", "\uf0b7 Trained 12 people", "■ დაწერა ანგარიშები და წესები"],
    },
  ],
  skills: [{ category: "Languages", items: ["Հայերեն ★★★★★", "ქართული ★★★☆☆"] }],
};

/** Hebrew and Arabic sentences, with Latin words, digits and brackets in them. */
const rightToLeftResume: ResumeContent = {
  name: "נועה לוי",
  headline: "מהנדסת Backend",
  contact: { address: "חיפה", phone: "+972 50 555 0100", email: "noa@example.com" },
  summary: [
    "מהנדסת תוכנה עם 9 שנות ניסיון בבניית מערכות תשלומים (בעיקר Go ו-C++) עבור יותר מ-900 חברות.",
    "הובילה צוות של שישה מפתחים וקיצרה את זמן הסליקה משש שעות ל-11 דקות.",
  ],
  experience: [
    {
      roleTitle: "מהנדסת בכירה",
      companyName: "Paywell",
      location: "תל אביב",
      dateRange: "03/2020 ~ Present",
      bullets: [
        "בנתה REST API עבור 30 (שלושים) צוותים, שמטפל בארבעה מיליון תשלומים ביום ושומר על זמן תגובה של 120 ms גם בסוף החודש, כשהעומס גדל פי שלושה.",
        "Kafka הוטמע בכל שירותי החיוב.",
        "طوّرت نظام الدفع باستخدام Python لأكثر من 40 (أربعين) شركة.",
        "Wrote the guide for the team in חיפה.",
      ],
    },
  ],
  skills: [
    { category: "שפות", items: ["Go", "C++", "Python"] },
    { category: "Languages", items: ["עברית", "العربية", "English"] },
  ],
  education: [{ institution: "הטכניון", degree: "תואר ראשון במדעי המחשב", start: "2011", end: "2015" }],
};

/**
 * Gives the samples names, so that a caller can run through them or pick one by key. The entries
 * are the same objects as the exported constants, not copies. The right-to-left resume is not
 * exported by itself and can be reached just through this map, while twoPageResume is exported but
 * has no entry here. A new sample must be added by hand to be found by code that loops over the
 * map. Entries are visited in the order in which they are written.
 */
export const sampleResumes = {
  sparse: sparseResume,
  normal: normalResume,
  full: fullResume,
  unwieldy: unwieldyResume,
  asian: asianResume,
  decorated: decoratedResume,
  "right-to-left": rightToLeftResume,
};

/**
 * The render functions take an application's result and not a bare resume, so tests and the
 * benchmark wrap their samples with this. A resume may be as small as a name: one test passes
 * nothing but that to see which letters can be printed. The sections that such a resume leaves out
 * are simply absent, not filled with defaults.
 */
export function resultOf(resumeJson: ResumeContent): ApplicationResult {
  // The parameter's name doubles as the field's name, so renaming it would change the record's
  // shape. The resume is passed on by reference, which means that a renderer that modified it
  // would change the sample for later tests as well.
  return { resumeJson };
}
