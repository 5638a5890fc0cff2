import { createNewProfile } from "#lib/profiles/record";
import type { ResumeProfile } from "#lib/records/profiles";
import { AvatarPicker, GroupAvatar, ProgressRing, UserAvatar } from "..";

export const GALLERY_CLIENT = "c_maya";

const shared = { canView: true, canApply: true, canUsePresets: true } as ResumeProfile["sharePermissions"];

export const galleryProfiles: ResumeProfile[] = [
  { id: "maya", name: "Maya Ruiz", nationalityCode: "MX", color: "#14b8a6" },
  { id: "platform", name: "Maya, platform roles", nationalityCode: "", color: "#f59e0b" },
  {
    id: "teo",
    name: "Teo Lind",
    nationalityCode: "DE",
    color: "#8b5cf6",
    profileAccess: "collaborator" as const,
    sharePermissions: shared,
  },
].map((profile) => ({ ...createNewProfile(), profileAccess: "owner", fullName: profile.name, ...profile }));

const people = ["Maya Ruiz", "Teo Lind", "Ada Okafor", "Sam Hale"];

export function People() {
  return (
    <>
      <div className="flex flex-wrap items-center gap-3">
        <span className="flex -space-x-1.5">
          {people.map((fullName) => (
            <UserAvatar key={fullName} clientId={fullName} fullName={fullName} />
          ))}
        </span>
        <UserAvatar clientId="c_1" fullName="Maya Ruiz" size="sm" presence="online" />
        <UserAvatar clientId="c_2" email="teo@example.com" size="sm" presence="away" />
        <UserAvatar clientId="c_3" username="ada" size="md" shape="rounded" presence="offline" />
      </div>
      <div className="flex flex-wrap items-center gap-3">
        <span className="size-9 overflow-hidden rounded-[11px]">
          <GroupAvatar orgId="g_1" name="Bluebird Talent" />
        </span>
        <span className="size-9 overflow-hidden rounded-[11px]">
          <GroupAvatar orgId="g_2" name="Harbour Careers" />
        </span>
        <ProgressRing value={82} />
        <ProgressRing value={36} size={30} strokeWidth={3} showLabel={false} />
      </div>
      <AvatarPicker previewUrl={null} onFileSelected={() => {}} />
    </>
  );
}
