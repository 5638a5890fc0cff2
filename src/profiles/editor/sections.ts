/*
 * Static tables from which a profile editor can draw its tabs and entry forms; nothing here runs
 * or holds state. The tab list gives ids, texts and icons, and the field lists say which inputs an
 * entry has, in what order and how wide. Experience and education have a field list of their own,
 * while the five extra sections also carry their empty-state texts and the label for adding an
 * entry. An extra section and its tab are tied by the same key, so the two tables have to be
 * changed together.
 */
import {
  BookOpen,
  BriefcaseBusiness,
  Code,
  FileStack,
  FlaskConical,
  GraduationCap,
  HeartHandshake,
  LayoutTemplate,
  type LucideIcon,
  Share2,
  UserRound,
} from "lucide-react";
import type { ExtraSectionKey } from "#lib/records/resume";
import type { EntryField } from "./fields";

/**
 * Takes in ExtraSectionKey, so a key added to that type is a valid tab id at once. The compiler
 * does not ask for more: a tab missing from profileEditorTabs, or a section missing from
 * profileExtraSections, still type-checks, so a new key has to be entered in both by hand.
 */
export type ProfileTab = "overview" | "experience" | "education" | ExtraSectionKey | "presets" | "access";

export interface ProfileEditorTab {
  id: ProfileTab;
  /**
   * Need not equal the label of the section behind it: "sideProjects" reads "Projects" here and
   * "Side projects" in profileExtraSections.
   */
  label: string;
  /**
   * The component itself and not a drawn element, so whoever shows the tab renders it and chooses
   * its props.
   */
  icon: LucideIcon;
}

/** In the order in which a profile is filled in. */
export const profileEditorTabs: readonly ProfileEditorTab[] = [
  { id: "overview", label: "Overview", icon: UserRound },
  { id: "experience", label: "Experience", icon: BriefcaseBusiness },
  { id: "education", label: "Education", icon: GraduationCap },
  { id: "publications", label: "Publications", icon: BookOpen },
  { id: "research", label: "Research", icon: FlaskConical },
  { id: "sideProjects", label: "Projects", icon: Code },
  { id: "portfolio", label: "Portfolio", icon: LayoutTemplate },
  { id: "volunteer", label: "Volunteer", icon: HeartHandshake },
  { id: "presets", label: "Presets", icon: FileStack },
  { id: "access", label: "Sharing & access", icon: Share2 },
];

/**
 * The keys name the properties of an entry that the inputs stand for, so renaming one also means
 * changing the stored entries. The placeholders invite free text for dates, "Jan 2022" or
 * "Present", so do not count on a start or end that parses as a date. The one multiline field sets
 * no width.
 */
export const experienceFields: readonly EntryField[] = [
  { key: "role", label: "Role / title", placeholder: "Job title", width: "half" },
  { key: "company", label: "Company", placeholder: "Employer or company.com", width: "half" },
  { key: "start", label: "Start", placeholder: "Jan 2022", width: "short" },
  { key: "end", label: "End", placeholder: "Present", width: "short" },
  { key: "location", label: "Location", placeholder: "City, region, or remote", width: "third" },
  {
    key: "products",
    label: "Products / scope",
    placeholder: "What you shipped, owned, or improved",
    isMultiline: true,
  },
];

/**
 * Start, end and location have the same keys and widths as in experienceFields, but the lists are
 * separate: a change to one does not reach the other. No field here is multiline.
 */
export const educationFields: readonly EntryField[] = [
  { key: "institution", label: "Institution", placeholder: "School or university", width: "half" },
  { key: "degree", label: "Degree", placeholder: "Degree or program", width: "half" },
  { key: "start", label: "Start", placeholder: "2018", width: "short" },
  { key: "end", label: "End", placeholder: "2022", width: "short" },
  { key: "location", label: "Location", placeholder: "City or campus", width: "third" },
];

export interface ProfileExtraSection {
  /**
   * Equals the id of the section's tab, which is how the two tables can be matched.
   */
  key: ExtraSectionKey;
  label: string;
  /**
   * This and the hint are meant for a section without entries; they say nothing about a failed
   * load.
   */
  emptyTitle: string;
  emptyHint: string;
  addLabel: string;
  fields: readonly EntryField[];
}

/**
 * Stands in the same order as the matching tabs, which nothing but care keeps so. The sections
 * differ in how they hold time: publications have one "date", research and side projects a
 * "dateRange", volunteer work a "start" and an "end", and portfolio items none. Code that handles
 * all five cannot rely on a common date key. What they do share is a multiline "detail" as the
 * last field.
 */
export const profileExtraSections: readonly ProfileExtraSection[] = [
  {
    key: "publications",
    label: "Publications",
    emptyTitle: "No publications yet",
    emptyHint: "Papers, articles, or books - optional on the resume.",
    addLabel: "Add publication",
    fields: [
      { key: "title", label: "Title", placeholder: "Paper or article title" },
      {
        key: "venue",
        label: "Venue / journal",
        placeholder: "Conference, journal, publisher",
        width: "long",
      },
      { key: "date", label: "Date", placeholder: "2024 or Mar 2024", width: "short" },
      { key: "detail", label: "Details / link", placeholder: "Co-authors, DOI, URL", isMultiline: true },
    ],
  },
  {
    key: "research",
    label: "Research",
    emptyTitle: "No research entries yet",
    emptyHint: "Labs, grants, or research programs - optional on the resume.",
    addLabel: "Add research",
    fields: [
      { key: "title", label: "Project / topic", placeholder: "Research focus" },
      {
        key: "organization",
        label: "Lab / institution",
        placeholder: "University or lab name",
        width: "long",
      },
      { key: "dateRange", label: "Dates", placeholder: "2021 - 2024", width: "short" },
      {
        key: "detail",
        label: "Summary",
        placeholder: "Methods, outcomes, publications",
        isMultiline: true,
      },
    ],
  },
  {
    key: "sideProjects",
    label: "Side projects",
    emptyTitle: "No side projects yet",
    emptyHint: "Personal or open-source work - optional on the resume.",
    addLabel: "Add project",
    fields: [
      { key: "name", label: "Project name", placeholder: "App, library, product", width: "half" },
      { key: "role", label: "Your role", placeholder: "Creator, maintainer", width: "half" },
      { key: "url", label: "Link", placeholder: "https://github.com/you/project", width: "long" },
      { key: "dateRange", label: "Dates", placeholder: "2023 - present", width: "short" },
      { key: "detail", label: "Description", placeholder: "Stack, users, impact", isMultiline: true },
    ],
  },
  {
    key: "portfolio",
    label: "Portfolio",
    emptyTitle: "No portfolio links yet",
    emptyHint: "Sites or showcases - optional on the resume.",
    addLabel: "Add portfolio item",
    fields: [
      { key: "label", label: "Label", placeholder: "Portfolio, Behance, case studies", width: "half" },
      { key: "url", label: "URL", placeholder: "https://...", width: "half" },
      { key: "detail", label: "Note", placeholder: "What to highlight", isMultiline: true },
    ],
  },
  {
    key: "volunteer",
    label: "Volunteer",
    emptyTitle: "No volunteer work yet",
    emptyHint: "Community or nonprofit roles - optional on the resume.",
    addLabel: "Add volunteer role",
    fields: [
      { key: "organization", label: "Organization", placeholder: "Nonprofit or group", width: "half" },
      { key: "role", label: "Role", placeholder: "Mentor, organizer", width: "half" },
      { key: "start", label: "Start", placeholder: "2022", width: "short" },
      { key: "end", label: "End", placeholder: "Present", width: "short" },
      { key: "location", label: "Location", placeholder: "City or Remote", width: "third" },
      {
        key: "detail",
        label: "Summary",
        placeholder: "Impact, hours, programs",
        isMultiline: true,
      },
    ],
  },
];
