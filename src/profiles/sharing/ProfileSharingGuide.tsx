/*
 * Explains to the person who shares a profile what the kinds of access and the toggles mean. The
 * kinds and toggles are listed from the tables in permissionRows, the same rows that give the
 * access table its columns, so a new or reworded permission shows up here by itself. The part on
 * interviews is written out by hand and has to be kept in step with those tables.
 */
import type { ReactNode } from "react";
import { PROFILE_ACCESS_KINDS, SHARE_PERMISSION_ROWS } from "./permissionRows";

/**
 * Sets off the names of toggles, roles and the like from the muted text around them.
 */
const Term = ({ children }: { children: ReactNode }) => <b className="font-semibold text-text">{children}</b>;

/**
 * Its title is an h4 because the guide opens with an h3; keep the levels in that order for screen
 * readers.
 */
function Box({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="flex flex-col gap-1.5">
      <h4 className="font-semibold text-text">{title}</h4>
      {children}
    </section>
  );
}

/**
 * Takes no props and reads no permissions, so it says the same whatever role or access the
 * teammates have.
 */
export function ProfileSharingGuide() {
  return (
    <div className="flex flex-col gap-4 rounded-l bg-surface p-5 text-muted text-xs">
      <div>
        <h3 className="mb-1 font-[620] text-[15px] text-text">Sharing this profile</h3>
        <p>
          Turn on toggles for each teammate. They need <Term>View</Term> before anything else works.
        </p>
      </div>
      <ul className="flex flex-col gap-1.5">
        {PROFILE_ACCESS_KINDS.map(({ kind, label, description }) => (
          <li key={kind}>
            <Term>{label}:</Term> {description}
          </li>
        ))}
      </ul>
      <Box title="What each toggle allows">
        <ul className="flex flex-col gap-1.5">
          {SHARE_PERMISSION_ROWS.map(({ key, label, hint }) => (
            <li key={key}>
              <Term>{label}</Term> - {hint}
            </li>
          ))}
        </ul>
      </Box>
      <Box title="Interviews (quick guide)">
        <ul className="flex flex-col gap-1.5">
          <li>
            <Term>Register interviews</Term> - add or change interviews on the calendar, and participate in
            Co-pilot.
          </li>
          <li>
            <Term>Participate interviews</Term> - participate in interview sessions and see the calendar;
            cannot add new interviews.
          </li>
          <li>
            <Term>View calendar</Term> - see scheduled interviews only; cannot join Co-pilot or add
            interviews.
          </li>
        </ul>
        <p>
          Turning on <Term>Register interviews</Term> or <Term>Participate interviews</Term> also shows the
          calendar (you do not need <Term>View calendar</Term> separately).
        </p>
        <p>
          <Term>Job Application Support</Term> teammates can only use <Term>Kestrova</Term> - interview
          toggles are not available for that role.
        </p>
      </Box>
    </div>
  );
}
