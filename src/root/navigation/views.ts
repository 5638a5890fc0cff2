import {
  AudioLines,
  BriefcaseBusiness,
  CalendarDays,
  ChartColumn,
  FolderKanban,
  type LucideIcon,
  MessagesSquare,
  UserRound,
} from "lucide-react";
import type { WorkspaceView } from "#lib/records/settings";
import type { Access } from "../session/access";

/** A mark on the view's entry: something runs there, or waits to be read. */
export interface ViewBadge {
  tone: "success" | "info" | "danger";
  /** A count; without one the mark is a dot. */
  label?: string;
  /** What the mark means, for whoever cannot see it. */
  title: string;
}

export interface ViewDescription {
  id: WorkspaceView;
  label: string;
  icon: LucideIcon;
  /** What the role must allow; nothing for everybody's views. */
  gate?: keyof Access;
  /** Where someone is taken whom the role does not let in, if they may go there; else to the jobs. */
  instead?: WorkspaceView;
  /** Stays as it is, hidden, while another view is shown. */
  isKept?: boolean;
}

/** In the order of the navigation, which is also the order in which they slide. */
export const views: readonly ViewDescription[] = [
  { id: "profiles", label: "Profiles", icon: UserRound, gate: "canAccessProfiles" },
  { id: "jobs", label: "Kestrova", icon: BriefcaseBusiness },
  {
    id: "interviews",
    label: "Interviews",
    icon: CalendarDays,
    gate: "canAccessInterviews",
    instead: "profiles",
  },
  { id: "projects", label: "Projects", icon: FolderKanban, gate: "canAccessProjects" },
  { id: "chat", label: "Chat", icon: MessagesSquare, gate: "canAccessChat" },
  { id: "copilot", label: "Co-pilot", icon: AudioLines, gate: "canAccessCopilot", isKept: true },
  { id: "analytics", label: "Analytics", icon: ChartColumn },
];

/** The views that the role allows. */
export function availableViews(access: Access): ViewDescription[] {
  return views.filter(({ gate }) => !gate || access[gate]);
}

/**
 * The view to show for the one that was asked for. A chat that a notification has just led to stays: its group may still
 * be on its way.
 */
export function resolveView(wanted: WorkspaceView, access: Access, hasIntent: boolean): WorkspaceView {
  const allowed = availableViews(access).map(({ id }) => id);
  const view = views.find(({ id }) => id === wanted);
  if (allowed.includes(wanted) || (wanted === "chat" && hasIntent)) return wanted;
  return view?.instead && allowed.includes(view.instead) ? view.instead : "jobs";
}
