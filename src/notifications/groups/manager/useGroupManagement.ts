import { useEffect, useEffectEvent, useRef, useState } from "react";
import { askGroups } from "#client/backend/askGroups";
import { groupActionErrorText } from "#client/people/groupMembers";
import { publishToast } from "#client/ui/toastBus";
import type { SendEdit } from "#lib/api/kinds";
import type { Group, GroupCaps, GroupMember, GroupProfileSummary, JoinRequest } from "#lib/records/groups";
import type { GroupAction } from "./managerActions";

export interface GroupManagement {
  caps: GroupCaps;
  members: readonly GroupMember[];
  joinRequests: readonly JoinRequest[];
  profiles: readonly GroupProfileSummary[];
}

async function fetchManagement(orgId: string): Promise<GroupManagement> {
  const [{ caps, members = [] }, { requests = [] }, { profiles = [] }] = await Promise.all([
    askGroups("GET /api/groups/:orgId/management", { orgId }),
    askGroups("GET /api/groups/:orgId/join-requests", { orgId }),
    askGroups("GET /api/groups/:orgId/profiles", { orgId }),
  ]);
  if (!caps) throw new Error();
  const isWaiting = ({ status }: JoinRequest) => status === "pending";
  const joinRequests = requests.filter(isWaiting);
  return { caps, members, joinRequests, profiles };
}

interface Outcome {
  isFailure: boolean;
  text: string;
}

export interface GroupManagementHost {
  /** The group's own record changed too, and what hangs on it. */
  onChanged: () => Promise<void>;
  onBack: () => void;
  sendEdit: SendEdit;
}

/** What the server keeps of a group for those who run it, and one action at a time on it. */
export function useGroupManagement(group: Group, { onChanged, onBack, sendEdit }: GroupManagementHost) {
  const groupId = group.id;
  const [management, setManagement] = useState<GroupManagement>();
  const [isBusy, setBusy] = useState(false);
  const [outcome, setOutcome] = useState<Outcome>();
  const [asked, setAsked] = useState<{ action: GroupAction; onDone?: () => void }>();

  const attempt = async (failure: string, work: () => Promise<string | undefined>) => {
    setBusy(true);
    setOutcome(undefined);
    try {
      const text = await work();
      if (text) setOutcome({ isFailure: false, text });
    } catch (error) {
      setOutcome({ isFailure: true, text: groupActionErrorText(error, failure) });
    }
    setBusy(false);
  };

  const reloadManagerData = () =>
    attempt("Failed to load manager tools.", async () => {
      setManagement(await fetchManagement(groupId));
      return undefined;
    });
  const loadFirst = useEffectEvent(reloadManagerData);
  const isOpen = useRef(false);
  useEffect(() => {
    isOpen.current = true;
    void loadFirst();
    return () => {
      isOpen.current = false;
    };
  }, []);

  /** The group's record comes anew when somebody asks to join, or does something else to it. */
  const takeNews = useEffectEvent(async (isNewest: () => boolean) => {
    // An action reads everything again by itself, as the first load does.
    if (isBusy) return;
    if (!management) return void (outcome && reloadManagerData());
    const latest = await fetchManagement(groupId).catch(() => management);
    if (isNewest()) setManagement((known) => (known === management ? latest : known));
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the record stands for what may have changed with it
  useEffect(() => {
    let isNewest = true;
    void takeNews(() => isNewest);
    return () => {
      isNewest = false;
    };
  }, [group]);

  const run = (action: GroupAction, onDone?: () => void) =>
    attempt(action.failure, async () => {
      const text = await action.run(sendEdit).catch((error) => {
        // Somebody else may have been quicker, of which the page has heard nothing while it was busy.
        fetchManagement(groupId).then(setManagement, () => {});
        throw error;
      });
      if (typeof text !== "string") {
        perform(text, onDone);
        return undefined;
      }
      if (action.handsOver) {
        await onChanged();
        publishToast({ message: text, variant: "success" });
        // The person may have gone elsewhere by now.
        if (isOpen.current) onBack();
        return undefined;
      }
      const [latest] = await Promise.all([fetchManagement(groupId), onChanged()]);
      setManagement(latest);
      onDone?.();
      return text;
    });

  /** An action with a question begins after a yes. `onDone` runs once the page shows what has changed. */
  const perform = (action: GroupAction, onDone?: () => void) => {
    if (action.question) setAsked({ action, onDone });
    else void run(action, onDone);
  };

  return {
    management,
    isBusy,
    outcome,
    reloadManagerData,
    perform,
    question: asked?.action.question || undefined,
    answer(isYes: boolean) {
      setAsked(undefined);
      if (isYes && asked) void run(asked.action, asked.onDone);
    },
  };
}

/** What the parts of the page need of it. */
export type GroupTools = Pick<ReturnType<typeof useGroupManagement>, "isBusy" | "perform">;
