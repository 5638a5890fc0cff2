import { Inbox, Lock, Plus } from "lucide-react";
import type { ReactNode } from "react";
import { Alert, Button, EmptyState, ErrorState, ProgressBar, SkeletonRows, SkeletonText, Spinner } from "..";

function Frame({ children }: { children: ReactNode }) {
  return <div className="grid min-h-72 place-items-center rounded-[12px] border border-line">{children}</div>;
}

export function States() {
  return (
    <div className="grid grid-cols-4 gap-3">
      <Frame>
        <EmptyState
          icon={<Inbox />}
          title="No interviews this week"
          action={<Button icon={<Plus />}>Add interview</Button>}
        >
          What you schedule from the jobs table shows up here.
        </EmptyState>
      </Frame>
      <Frame>
        <ErrorState title="Could not load the jobs." onRetry={() => {}}>
          The server does not answer.
        </ErrorState>
      </Frame>
      <Frame>
        <EmptyState icon={<Lock />} title="Your role does not include analytics">
          Ask your group manager for access.
        </EmptyState>
      </Frame>
      <div className="flex flex-col gap-5 rounded-[12px] border border-line p-5">
        <SkeletonText lines={3} />
        <SkeletonRows rows={2} />
        <p className="flex items-center gap-2 text-muted">
          <Spinner /> Loading captcha…
        </p>
        <Alert>Invalid email or password.</Alert>
        <Alert tone="success">Your password is changed.</Alert>
        <ProgressBar value={62} label="Generating" />
        <ProgressBar value={null} label="Preparing" />
      </div>
    </div>
  );
}
