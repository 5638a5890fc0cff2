/** A posting and a resume of the usual length and variety, to measure with. */

export const samplePosting = `Senior Backend Engineer, Payments

About the company
Harbourline moves goods for eleven thousand small merchants in forty countries. Every parcel that leaves a warehouse passes through software that we wrote ourselves: quoting, customs papers, labels, tracking, refunds. We are a group of 140 people, half of them engineers, spread over Lisbon, Denver and a good many kitchens. Last year our volume doubled, and so did the number of invoices that must be right to the cent.

The job
We are looking for a Senior Backend Engineer to own the services that charge merchants and pay carriers. You will join a product team of six that runs what it builds. The first big task is waiting: splitting a ten-year-old billing monolith into event-driven services without a single lost payment. You will decide with us which parts deserve to survive.

What you will do
- Design and build microservices in Go and TypeScript that take 3,000 requests a second at the end of a month.
- Model money, taxes and currencies in PostgreSQL, and keep slow queries from reaching anyone's dashboard.
- Publish domain events through Kafka, with an outbox pattern that survives a broker going away.
- Define REST and gRPC interfaces together with the frontend and data engineering colleagues who depend on them.
- Run everything on Kubernetes in AWS; infrastructure as code lives in Terraform and is reviewed like any other change.
- Watch your services with Prometheus, Grafana and distributed tracing, and share a calm on-call rota of eight people.
- Write down decisions, review pull requests within a day, and mentor two engineers who want to become seniors.
- Talk to the finance department and to merchants when a number looks odd, and explain causes in plain words.

What you bring
- 6+ years of experience building backend systems, of which at least two with payments, accounting or another domain where mistakes cost money.
- You must have deep knowledge of one typed language. Go is required within your first three months; we will pay for the course.
- Solid SQL: indexes, isolation levels, migrations on a table that never sleeps.
- Experience with Docker, continuous integration and automated integration testing is required.
- A bachelor's degree in computer science or an equivalent history of shipped work.
- Clear written communication in English, attention to detail, and a sense of ownership that includes deleting code.

Nice to have
Exposure to Redis, Elasticsearch or ClickHouse. Familiarity with PCI DSS audits. Some React, since half of our internal tools were made by whoever needed them. Experience with stakeholder management in a regulated market is a plus.

The systems you will meet
Quoting answers in forty milliseconds because every tariff of every carrier is kept in memory and refreshed each hour. Labels are drawn by a small Rust program that nobody has touched since 2022, which we consider a compliment. Tracking swallows nine million scans a day from partners who agree on nothing, least of all on what a timestamp is. Refunds are the part with the most exceptions and the least love; you may change that. Around all this stand a search index, a warehouse of historic prices for the analysts, and a simulator that replays last December whenever somebody feels too confident. The oldest module is written in Perl. It has a name, Agatha, and a retirement plan.

How we work
We plan in six-week cycles with two weeks of slack in between. There is one meeting that everybody attends, on Monday, and it ends after twenty minutes. Designs start as a page of text; anybody may comment, one named person decides. We deploy around thirty times a day and roll back without blame. Pairing is welcome, never forced. Retrospectives lead to at most one change at a time, because five changes lead to none.

What we offer
- A salary of $155k - $185k depending on seniority, reviewed every spring against the market.
- Equity with a ten-year exercise window.
- Thirty days of vacation, plus local holidays, and a sabbatical after five years.
- Health, dental and vision insurance for you and your family.
- A budget of $2,500 a year for books, conferences and tuition.
- Remote work from anywhere between UTC-7 and UTC+2, or a desk with a view of the river.
- Sixteen weeks of parental leave for every parent.

The process
Send a resume and a few lines about a system you are proud of; no cover letter needed. We answer everybody within five working days. A first call of half an hour with Marta, who leads the team, is about your questions as much as ours. After that comes a paid exercise of three hours on a small ledger, which you walk through with two of your future colleagues. The last step is a conversation about architecture and a lunch, virtual or real. Most candidates have an offer three weeks after their first message.

Please note that all offers depend on a background check and on proof of your right to work in the country where you live. This role includes access to payment data, so a drug test may be asked for in some states. Harbourline is an equal opportunity employer. We welcome people of every origin, age, faith, gender, orientation and ability, and we are glad to adapt the interviews to what you need. If a sentence in this posting made you hesitate, write to us anyway: the list above describes a perfect colleague, and none of us is one. Merchants come in all shapes, and a team that resembles them understands sooner why a label printer in Porto refuses to print a ñ, why an invoice must show two dates in Poland, and why nobody in Mexico wants a call before nine. We would rather teach somebody kind than argue with somebody brilliant. Ask our alumni; their names are on our site, and several of them came back after a year elsewhere to build the next part of it with us once more.
`;

const role = (title: string, company: string, dates: string, bullets: string[]) =>
  [`${title} · ${company}`, dates, ...bullets.map((bullet) => `- ${bullet}`)].join("\n");

export const sampleResume = `Name: Robin Castellan
Headline: Senior Backend Engineer
robin@castellan.test | (555) 014-2277 | linkedin.com/in/robin-castellan | Denver, CO

Summary
Backend engineer with nine years of experience in billing and logistics. I like ledgers that balance, deployments that nobody notices and documents that are shorter than expected. Colleagues call me when a number is wrong by one cent, because I will not let go before I know why. Looking for a team that runs what it builds, in a field where being right matters more than being first.

Experience
${[
  role("Senior Backend Engineer", "Ferrous Freight, Denver", "Remote, 2021 - Present", [
    "Own the invoicing platform of 4,200 carriers: six Go services, PostgreSQL and Kafka on Kubernetes.",
    "Replaced a nightly batch by event-driven settlement and cut the time to payout from three days to forty minutes.",
    "Introduced an outbox pattern and idempotent consumers; duplicate payments fell from twelve a month to none.",
    "Moved forty hand-made servers to AWS with Terraform, reviewed by every member of the group.",
    "Mentored three engineers, two of whom now lead their own projects.",
    "Wrote the runbooks and the quiet alerts that let eight people share the pager without losing sleep.",
    "Negotiated the interface of a new tax provider and replaced the old one within a single quarter.",
    "Chair a monthly reading group on distributed systems that four offices attend.",
  ]),
  role("Backend Engineer", "Quillmark, Boulder", "Hybrid, 2018 - 2021", [
    "Built subscription billing in TypeScript and Node.js for 90,000 readers in nineteen currencies.",
    "Designed REST interfaces with the mobile colleagues and kept them stable over four major releases.",
    "Halved the database load with better indexes, Redis caching and a read replica.",
    "Set up integration testing with Docker and GitHub Actions; releases went from monthly to daily.",
    "Passed two PCI DSS audits without a finding.",
    "Led the split of a shared library into three services, with contract testing between them.",
    "Answered every second Friday in customer support and turned the five most frequent questions into features.",
    "Built the dashboards in Grafana that the finance department opens before its first coffee.",
  ]),
  role("Software Developer", "Oakenhall Systems, Fort Collins", "Onsite, 2015 - 2018", [
    "Maintained a warehouse management system in Java and Spring Boot used on 600 handheld scanners.",
    "Wrote the label printing service, still in use, that speaks to eleven kinds of printers.",
    "Reduced support calls by a third by talking to the people on the night shift and fixing what they named.",
    "Documented the import of customs data, until then known to a single colleague.",
    "Migrated the Oracle database to PostgreSQL over two weekends, with a rehearsal that found every surprise.",
    "Introduced code review and a shared style guide to a department of twelve developers.",
    "Cut the start of the application from four minutes to twenty seconds.",
  ]),
  role("Junior Developer", "City of Greeley", "Onsite, 2013 - 2015", [
    "Kept the parking permits portal alive and made it accessible to screen readers.",
    "Automated the yearly archive with Python and Bash, saving two weeks of manual work.",
    "Trained forty clerks on the new forms and rewrote the three that confused everybody.",
    "Mapped the street lights of the whole town with volunteers and an open source toolkit.",
  ]),
].join("\n\n")}

Skills
Languages: Go, TypeScript, SQL, Java, Python
Data: PostgreSQL, Kafka, Redis, Elasticsearch
Platform: Kubernetes, Docker, AWS, Terraform, Prometheus, Grafana
Practices: Domain-driven design, code review, incident management, technical writing

Education
Colorado State University - BSc Computer Science - 2009 ~ 2013

Certifications
Professional Scrum Master, 2019
AWS Certified Developer - Associate, 2022
Certified Kubernetes Application Developer, 2023
`;
