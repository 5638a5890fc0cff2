/** Whom a profile is for, behind its label: the first to give way where there is little room, and never out of sight. */
export const PersonBeside = ({ person }: { person: string }) =>
  person && <span className="min-w-16 shrink-[9] truncate text-faint text-xs">{person}</span>;
