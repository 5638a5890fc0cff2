import { useState } from "react";
import { Button, type ButtonKind, Chip, TextInput } from "#kit";
import { groupMemberDisplayName } from "#lib/people/displayNames";
import type { GroupMember } from "#lib/records/groups";
import { grantCredits, removeCredits } from "./managerActions";
import type { GroupTools } from "./useGroupManagement";

interface CreditsTodayProps extends GroupTools {
  groupId: string;
  member: GroupMember;
  /** Whether the role can spend credits at all. */
  isEligible: boolean;
}

/** What the member has left today, and more or less of it. */
export function CreditsToday({ isEligible, ...props }: CreditsTodayProps) {
  const { dailyCreditQuota, dailyCreditsRemaining = dailyCreditQuota } = props.member;
  return (
    <div className="flex flex-col gap-1.5">
      <span className="flex h-9 items-center gap-2 tabular-nums">
        <Chip tone={dailyCreditsRemaining > 0 ? "success" : "plain"}>{dailyCreditsRemaining} available</Chip>
        <span className="text-faint text-xs">{dailyCreditQuota}/day quota</span>
      </span>
      {isEligible ? (
        <span className="flex flex-wrap gap-x-3 gap-y-1.5">
          <CreditForm {...props} verb="Grant" placeholder="+ add" action={grantCredits} kind="plain" />
          <CreditForm {...props} verb="Remove" placeholder="- remove" action={removeCredits} kind="danger" />
        </span>
      ) : (
        <span className="text-faint text-xs">Not eligible</span>
      )}
    </div>
  );
}

interface CreditFormProps extends Omit<CreditsTodayProps, "isEligible"> {
  verb: string;
  placeholder: string;
  action: typeof grantCredits;
  kind: ButtonKind;
}

function CreditForm({ groupId, member, isBusy, perform, verb, placeholder, action, kind }: CreditFormProps) {
  const [amount, setAmount] = useState("");
  return (
    <form
      className="flex gap-1"
      onSubmit={(event) => {
        event.preventDefault();
        if (!isBusy) perform(action(groupId, member, amount), () => setAmount(""));
      }}
    >
      <TextInput
        aria-label={`${verb} credits today for ${groupMemberDisplayName(member)}`}
        inputMode="numeric"
        placeholder={placeholder}
        value={amount}
        onChange={(event) => setAmount(event.target.value)}
        className="h-8 w-22! shrink-0 text-xs"
      />
      <Button type="submit" size="s" kind={kind} disabled={isBusy} tooltip={`${verb} credits for today`}>
        {verb} credits
      </Button>
    </form>
  );
}
