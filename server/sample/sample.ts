/*
 * Fills an empty server with a whole workspace: accounts, groups, profiles, shares, chat, months
 * of job search and projects. fillWithSample prepares the password outside the transaction, and
 * addTeam then builds everything in one synchronous write. Later steps look up what earlier ones
 * stored, so their order is fixed: people before profiles, profiles before shares and work, work
 * before projects. People are referred to by first name in lower case, which addTeam maps to
 * account ids.
 */
import { randomBytes } from "node:crypto";
import { createId } from "#lib/ids";
import { createJobFeed, normalizeFeedSnapshot } from "#lib/jobs/list/feeds";
import type { ColumnFilters } from "#lib/jobs/list/filters";
import { normalizeProfile } from "#lib/profiles/record";
import { clampSharePermissions, NO_SHARE_PERMISSIONS } from "#lib/profiles/shares";
import type { GroupRole } from "#lib/records/groups";
import type { SharePermissionFlag } from "#lib/records/profiles";
import { tailorCreditsDayKey } from "#lib/tailorCredits";
import type { Account, StoredProfile } from "../data";
import type { Server } from "../frame/server";
import { addAccount } from "../resources/accounts/accountRecords";
import { hashPassword } from "../resources/accounts/passwords";
import { firstSettings } from "../resources/accounts/settings";
import { logoFileId } from "../resources/companies/companies";
import { addMember, askToJoin, createWorkspace } from "../resources/groups/groupRecords";
import { addPresets, addResults } from "./applications";
import { addInterviews } from "./calendar";
import { addChat } from "./chat";
import { domainOf, SAMPLE_COMPANIES } from "./companies";
import { addSavedSessions } from "./copilot";
import { drawLogo } from "./logos";
import { samplePostings } from "./postings";
import { SAMPLE_PROFILES, type SampleProfile } from "./profiles";
import { addProjects } from "./projects";
import { diceOf } from "./random";

/**
 * The time zone goes into the person's settings; the owner's also decides at which local hours the
 * sample interviews are placed.
 */
type SamplePerson = [name: string, countryCode: string, city: string, timeZone: string];

const OWNER: SamplePerson = ["Mara Lindqvist", "SE", "Stockholm", "Europe/Stockholm"];
/**
 * The people with a quota of 0 own none of the sample profiles. The two managers own fewer than
 * their quota: two of five and one of three.
 */
const TEAM: [person: SamplePerson, role: GroupRole, profileQuota: number][] = [
  [["Theo Almeida", "PT", "Lisbon", "Europe/Lisbon"], "profile_manager", 5],
  [["Priya Raman", "IN", "Bengaluru", "Asia/Kolkata"], "profile_manager", 3],
  [["Jonas Weber", "DE", "Leipzig", "Europe/Berlin"], "job_search_specialist", 0],
  [["Lucia Ortega", "MX", "Guadalajara", "America/Mexico_City"], "application_support", 0],
  [["Sam Okafor", "GB", "Leeds", "Europe/London"], "application_support", 0],
];
const OTHERS: [owner: SamplePerson, group: string, subtitle: string, reputation: number][] = [
  [
    ["Ingrid Solheim", "NO", "Bergen", "Europe/Oslo"],
    "Harbor Tech Talent",
    "Ships and ports, from deck to data",
    4.6,
  ],
  [
    ["Daniel Kim", "US", "Denver", "America/Denver"],
    "Sunday Job Club",
    "Career changers who apply together",
    3.8,
  ],
];
const NEWCOMER: SamplePerson = ["Noor Haddad", "AE", "Dubai", "Asia/Dubai"];

/** Who may do what with whose profiles, beside their owner. */
const SHARES: [person: string, owner: string, flags: SharePermissionFlag[]][] = [
  ["mara", "theo", ["canView", "canEdit", "canApply", "canInterview", "canViewAnalytics"]],
  ["mara", "priya", ["canView", "canViewInterviews"]],
  ["theo", "mara", ["canView", "canApply", "canInterview"]],
  ["lucia", "mara", ["canView", "canApply"]],
  ["sam", "theo", ["canView", "canApply", "canViewAnalytics"]],
];

/** Who collects postings for the team. */
const JOB_HUNTERS = ["jonas", "jonas", "jonas", "mara", "theo", "lucia"];
/** Saved searches of the owner. */
const FEEDS: [name: string, filters: Partial<ColumnFilters>][] = [
  ["US, platform work", { location: "US", engineeringSegment: "DevOps" }],
  ["Remote, Europe", { location: "EU", tags: "Remote" }],
  ["Not applied, ATS 85+", { applied: "unset", atsTier: "8" }],
];

/** Fills an empty server with a team in the middle of its work, and says how to sign in. */
export async function fillWithSample(server: Server): Promise<string> {
  // Nine random bytes give exactly twelve base64url characters, without padding or spaces, so the
  // password can stand at the end of the sentence below.
  const password = randomBytes(9).toString("base64url");
  const passwordHash = await hashPassword(password);
  // Hashing is asynchronous and therefore done before, as the callback of write returns its
  // account directly. The one hash is used for all sample accounts, so this password signs in any
  // of them.
  const owner = server.write(() => addTeam(server, passwordHash));
  return `Sign in to the sample workspace as ${owner.email} with the password ${password}`;
}

function addTeam(server: Server, passwordHash: string): Account {
  const { data, now } = server;
  const people = new Map<string, Account>();
  const addPerson = ([fullName, countryCode, city, timeZone]: SamplePerson) => {
    // The key of the person in people. Two people with the same first name would overwrite each
    // other, so first names must differ across OWNER, TEAM, OTHERS and NEWCOMER.
    const name = fullName.split(" ")[0]!.toLowerCase();
    const account = addAccount(server, {
      email: `${fullName.toLowerCase().replace(" ", ".")}@example.com`,
      fullName,
      nationalityCode: countryCode,
      location: { countryCode, regionCode: "", city },
      settings: firstSettings(timeZone),
      passwordHash,
      emailConfirmed: true,
      avatarUpdatedAt: null,
    });
    people.set(name, account);
    return account;
  };
  const addGroup = (owner: Account, name: string, subtitle: string, reputation: number) => {
    const workspace = createWorkspace(server, owner);
    return data.organizations.put({ ...workspace, name, subtitle, reputation, maxDailyCredits: 300 }).id;
  };

  const owner = addPerson(OWNER);
  const orgId = addGroup(
    owner,
    "Northlight Careers",
    "Engineers placed with care, in Europe and the Americas",
    4.4,
  );
  for (const [person, role, profileQuota] of TEAM) {
    const { id: clientId } = addPerson(person);
    // addMember knows nothing of the quota, so the member is stored again with it.
    data.members.put({ ...addMember(server, orgId, clientId, role), profileQuota });
  }
  // The rest of each row is passed on by position and has to keep the parameter order of addGroup.
  for (const [person, ...group] of OTHERS) addGroup(addPerson(person), ...group);
  // This person gets no addMember call and stays an applicant, which leaves the team a request to
  // decide on.
  askToJoin(server, orgId, addPerson(NEWCOMER).id);

  // An unknown name gives an empty id instead of an error, so a misspelt owner or job hunter goes
  // unnoticed here.
  const idOf = (name: string) => people.get(name)?.id ?? "";
  const profiles = SAMPLE_PROFILES.map((profile) => {
    const content = normalizeProfile(profileRecord(profile), now());
    // The stored row and its content share one id.
    return data.profiles.put({ orgId, id: content.id, ownerId: idOf(profile.owner), content });
  });
  addShares(server, orgId, idOf);
  addChat(server, orgId, idOf);
  addWork(server, owner, profiles, JOB_HUNTERS.map(idOf));
  addProjects(server, orgId, owner.id, idOf("theo"));
  return owner;
}

function addShares({ data }: Server, orgId: string, idOf: (name: string) => string): void {
  for (const [person, profileOwner, flags] of SHARES) {
    const member = data.members.find({ orgId, clientId: idOf(person) });
    const wanted = Object.fromEntries(flags.map((flag) => [flag, true]));
    // Flags that a row of SHARES does not name keep their value from NO_SHARE_PERMISSIONS. The
    // member's role then has its say, so the stored permissions can differ from the row.
    const permissions = clampSharePermissions(member?.role, { ...NO_SHARE_PERMISSIONS, ...wanted });
    // Makes one share per profile, not per owner: the row of mara for theo gives two, as theo owns
    // two profiles. Profiles have to be stored before this runs.
    for (const { id: profileId } of data.profiles.list({ orgId, ownerId: idOf(profileOwner) })) {
      data.shares.put({ orgId, profileId, clientId: idOf(person), permissions });
    }
  }
}

/** Four months of work: postings, resumes, applications and interviews. */
function addWork(server: Server, owner: Account, profiles: StoredProfile[], jobHunterIds: string[]): void {
  const { data, files, now } = server;
  const { orgId, id: selectedProfileId } = profiles[0]!;
  // One dice with a fixed seed serves all the steps below. Each roll moves it on, so an extra roll
  // or a changed order shifts the results of everything after it.
  const dice = diceOf(7);
  for (const [index, [name]] of SAMPLE_COMPANIES.entries()) {
    files.put(logoFileId(domainOf(name)), drawLogo(name, index));
  }
  const jobs = samplePostings(dice, jobHunterIds, now());
  // Stores the last posting first, on a reversed copy; jobs itself keeps its order for the steps
  // below.
  for (const row of jobs.toReversed()) data.jobs.put({ orgId, id: row.id, row });
  for (const [index, profile] of profiles.entries()) {
    // The presets are arguments, so they are added before the results that use them.
    addResults(server, dice, profile, SAMPLE_PROFILES[index]!, jobs, addPresets(server, profile));
  }
  // Comes after the results because the first rounds grow out of applications; the saved sessions
  // in turn need those rounds.
  const firstRounds = addInterviews(server, dice, profiles, jobs, owner.settings.calendarTimezone ?? "UTC");
  addSavedSessions(server, orgId, firstRounds);

  const jobFilterFolders = FEEDS.map(([name, columnFilters]) => {
    const snapshot = normalizeFeedSnapshot({ columnFilters, selectedProfileIds: [selectedProfileId] });
    return createJobFeed(name, snapshot, now());
  });
  const table = {
    pageSize: 20,
    // Status and score are in sight in a window of the usual width.
    suggestedColumnLayout: {
      order:
        "createdAt url posting company tags techStack engineeringSegment jobRequirements owner salary applied exportAts".split(
          " ",
        ),
      hidden: ["url", "jobRequirements", "owner"],
    },
    jobTableColumnWidths: { posting: 222, tags: 130, exportAts: 260 },
  };
  // Everybody starts with the same table layout. The owner is included here and gets a second,
  // fuller state below.
  for (const { clientId } of data.members.list({ orgId })) {
    data.appStates.put({ orgId, clientId, state: table });
  }
  const own = { selectedProfileId, selectedProfileIds: [selectedProfileId], jobFilterFolders };
  data.appStates.put({ orgId, clientId: owner.id, state: { ...table, ...own } });
  // Makes the owner's current day look used: 13 credits are gone, against the daily maximum of 300
  // that addGroup sets.
  data.creditDays.put({
    orgId,
    clientId: owner.id,
    dateKey: tailorCreditsDayKey(now()),
    used: 13,
    granted: 0,
  });
}

function profileRecord(profile: SampleProfile) {
  const { phone, address, fullName, experience, education, ...rest } = profile;
  // "Dr. Jane Doe" becomes "jane-doe", which serves the links as it is and the e-mail name with a
  // dot in place of the hyphen.
  const handle = fullName
    .replace(/^Dr\. /, "")
    .toLowerCase()
    .replace(" ", "-");
  // Pairs the field names with the columns by position and gives each row an id. The compiler does
  // not compare the names with the tuple labels, so the calls below must follow the order of the
  // types in profiles.ts.
  const list = <Row extends string[]>(rows: Row[] | undefined, ...fields: string[]) =>
    (rows ?? []).map((row) => ({
      id: createId(),
      ...Object.fromEntries(fields.map((field, index) => [field, row[index]])),
    }));
  // The spread has to come first: rest still holds certifications and the other optional lists as
  // raw tuples, and the keys below replace them with named records.
  return {
    ...rest,
    id: createId(),
    fullName,
    contact: {
      phone,
      address,
      email: `${handle.replace("-", ".")}@example.com`,
      linkedin: `https://www.linkedin.com/in/${handle}`,
      github: `https://github.com/${handle}`,
      otherLinks: [],
    },
    experience: list(experience, "role", "company", "location", "start", "end", "products"),
    education: list(education, "degree", "institution", "start", "end", "location"),
    certifications: list(profile.certifications, "name", "detail"),
    sideProjects: list(profile.sideProjects, "name", "role", "dateRange", "detail"),
    publications: list(profile.publications, "title", "venue", "date", "detail"),
    volunteer: list(profile.volunteer, "organization", "role", "start", "end", "detail"),
  };
}
