import { normalizeProfile } from "#lib/profiles/record";

/** Somebody to tailor for. */
export const testProfile = normalizeProfile(
  {
    id: "ana",
    name: "Backend",
    fullName: "Ana Ruiz",
    bio: "Likes ledgers that balance. Looks for a staff role in Berlin.",
    contact: { email: "ana@example.com", phone: "+1 512 555 0142", address: "Austin, TX" },
    techStackFocus: ["Terraform", "C++", "Go", "PostgreSQL", "Kafka"],
    experience: [
      {
        company: "Tidewater Pay",
        role: "Backend Engineer",
        location: "Austin, TX",
        start: "Mar 2020",
        end: "Present",
        products:
          "Ran the reading club of the office. Built a Kafka pipeline that settles 4 million payments a day. Led its move to PostgreSQL.",
      },
      {
        company: "Brightloom",
        role: "Software Engineer",
        location: "Denver, CO",
        start: "06/2016",
        end: "02/2020",
        products: "Wrote subscription billing for 900 companies. Mentored two colleagues.",
      },
    ],
    education: [
      { degree: "BSc Computer Science", institution: "Rice University", start: "2012", end: "2016" },
    ],
  },
  0,
);
