import { Layers } from "lucide-react";
import { type ReactNode, useRef } from "react";
import { classNames, TabPanel, Tabs, useStore } from "#kit";
import { profileAccentStyle } from "#lib/profiles/colors";
import type { ProfilePatch } from "#lib/profiles/record";
import { useProfiles } from "../context";
import { type EditedProfile, editProfile, type ProfileLock, showTab } from "../editing";
import { ProfilePresetLibrary } from "../presets/ProfilePresetLibrary";
import { ProfileSharingPanel } from "../sharing/ProfileSharingPanel";
import { useArrivalFocus } from "../useArrivalFocus";
import { ProfileCertifications } from "./ProfileCertifications";
import { ProfileContactSection } from "./ProfileContactSection";
import { ProfileEducationEditor } from "./ProfileEducationEditor";
import { ProfileExperienceEditor } from "./ProfileExperienceEditor";
import { ProfileExtraSectionEditor } from "./ProfileExtraSectionEditor";
import { ProfileHero, ProfileIdentity } from "./ProfileHero";
import { ProfileSection } from "./ProfileSection";
import { type ProfileEditorTab, type ProfileTab, profileEditorTabs, profileExtraSections } from "./sections";
import { TechStackPicker } from "./TechStackPicker";

interface ProfileEditorProps {
  edited: EditedProfile;
  tab: ProfileTab;
}

export function ProfileEditor({ edited, tab }: ProfileEditorProps) {
  const { profile, isOwner, lock } = edited;
  const tabs = profileEditorTabs.filter(({ id }) => {
    if (id === "access") return isOwner && lock !== "gone";
    return id !== "presets" || lock !== "gone";
  });
  const active = tabs.find(({ id }) => id === tab) ?? tabs[0]!;
  const editor = useRef<HTMLDivElement>(null);
  // A new profile begins with a name; in one that is known, the arrow keys lead to the section that is wanted.
  useArrivalFocus(editor, profile.fullName.trim() ? activeTab : firstControl);

  if (lock === "share") {
    return (
      <Sheet>
        <Notice {...NOTICES.share} />
        <ProfileIdentity profile={profile}>
          Identity preview - contact, experience, and presets stay with the owner.
        </ProfileIdentity>
      </Sheet>
    );
  }
  return (
    <div ref={editor} style={profileAccentStyle(profile.color)} className="flex min-h-0 flex-1 flex-col">
      <ProfileSectionTabs tabs={tabs} active={active.id} />
      <Sheet key={active.id} isWide={active.id === "access"}>
        {lock && <Notice {...NOTICES[lock === "role" && edited.isProfileChanged ? "unsaved" : lock]} />}
        {!lock && !isOwner && <Notice {...NOTICES.edit} />}
        <TabPanel tab={active.id} className="contents">
          {/* Presets and access are saved on their own, and know their own rules. */}
          <fieldset
            disabled={lock !== null && active.id !== "presets" && active.id !== "access"}
            // To be read, not passed over, and not taken for fields to write in.
            className="contents [&_:is(input:not([type=color]),textarea):disabled]:bg-transparent [&_:is(input:not([type=color]),textarea):disabled]:opacity-100"
          >
            <EditorSection edited={edited} tab={active} />
          </fieldset>
        </TabPanel>
      </Sheet>
    </div>
  );
}

const firstControl = (editor: HTMLElement) =>
  editor.querySelector<HTMLElement>("[role=tabpanel] :is(input, textarea, button):enabled");
const activeTab = (editor: HTMLElement) =>
  editor.querySelector<HTMLElement>('[role="tab"][aria-selected="true"]');

function ProfileSectionTabs({ tabs, active }: { tabs: readonly ProfileEditorTab[]; active: ProfileTab }) {
  const inputs = useProfiles();
  return (
    <div className="shrink-0 px-5.5 pb-3">
      <Tabs
        className="flex-wrap"
        label="Profile sections"
        tabs={tabs.map(({ id, label, icon: Icon }) => ({ id, label, icon: <Icon /> }))}
        active={active}
        onChange={(id) => showTab(inputs, id)}
      />
    </div>
  );
}

/** What scrolls under the tabs; each section starts at its top, and ends above the button of the notifications. */
function Sheet({ isWide = false, children }: { isWide?: boolean; children: ReactNode }) {
  return (
    <div className="min-h-0 flex-1 scroll-pb-20 overflow-y-auto">
      <div className={classNames("flex flex-col gap-8 px-5.5 pt-2 pb-20", !isWide && "max-w-300")}>
        {children}
      </div>
    </div>
  );
}

interface NoticeText {
  title: string;
  text: string;
}

const NOTICES: Record<ProfileLock | "edit" | "unsaved", NoticeText> = {
  edit: {
    title: "Shared with you",
    text: "You can edit this profile and use it in Kestrova with your credits.",
  },
  share: {
    title: "Shared with you",
    text: "You can tailor, apply, and register interviews with your credits. Profile details are read-only.",
  },
  role: {
    title: "Read-only in your role",
    text: "This profile is yours, but your role in this group may only read profiles. The group's owner can give you another one.",
  },
  unsaved: {
    title: "Read-only in your role",
    text: "Your role in this group may only read profiles now. What you typed can't be saved; copy what you still need.",
  },
  gone: {
    title: "You can't change this profile any more",
    text: "It was deleted, or is no longer shared with you to be edited. What you typed can't be saved; copy what you still need.",
  },
};

function Notice({ title, text }: NoticeText) {
  return (
    <div role="status" className="rounded-m bg-info/12 px-3.5 py-2.5">
      <p className="font-[600] text-info">{title}</p>
      <p className="text-muted">{text}</p>
    </div>
  );
}

function EditorSection({ edited, tab: { id, icon } }: { edited: EditedProfile; tab: ProfileEditorTab }) {
  const inputs = useProfiles();
  const { serverUrl } = useStore(inputs.workspace);
  const { profile } = edited;
  const onUpdate = (patch: ProfilePatch) => editProfile(inputs, profile.id, patch);
  const section = { profile, onUpdate };

  switch (id) {
    case "overview":
      return (
        <>
          <ProfileHero {...section} />
          <div className="grid items-start gap-8 xl:grid-cols-[minmax(0,3fr)_minmax(0,2fr)]">
            <div className="flex flex-col gap-8">
              <ProfileContactSection {...section} />
            </div>
            <ProfileSection title="Skills & focus" icon={Layers}>
              <TechStackPicker
                value={profile.techStackFocus}
                onChange={(techStackFocus) => onUpdate({ techStackFocus })}
              />
            </ProfileSection>
          </div>
        </>
      );
    case "experience":
      return <ProfileExperienceEditor {...section} serverUrl={serverUrl} />;
    case "education":
      return (
        <>
          <ProfileEducationEditor {...section} />
          <ProfileCertifications {...section} />
        </>
      );
    case "presets":
      return <ProfilePresetLibrary key={profile.id} profile={profile} />;
    case "access":
      return <ProfileSharingPanel key={profile.id} edited={edited} />;
    default: {
      const extra = profileExtraSections.find(({ key }) => key === id)!;
      return <ProfileExtraSectionEditor {...section} section={extra} icon={icon} />;
    }
  }
}
