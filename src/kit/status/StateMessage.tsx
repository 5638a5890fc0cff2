import { RotateCw, TriangleAlert } from "lucide-react";
import type { ReactElement, ReactNode } from "react";
import { Button } from "../actions/Button";
import { classNames } from "../classNames";

interface StateMessageProps {
  icon?: ReactElement;
  title: string;
  /** What comes next, or why. */
  children?: ReactNode;
  action?: ReactNode;
  className?: string;
}

/** In the middle of a view that has nothing to show: nothing there yet, or no right to see it. */
export function EmptyState({ icon, title, children, action, className }: StateMessageProps) {
  return (
    <div className={classNames("flex flex-col items-center px-6 py-12 text-center", className)}>
      {icon && (
        <span className="mb-4 grid size-12 place-items-center rounded-l bg-surface text-muted [&_svg]:size-5.5">
          {icon}
        </span>
      )}
      <p className="font-semibold text-[15px]">{title}</p>
      {children && <p className="mt-1.5 max-w-105 text-balance text-muted">{children}</p>}
      {action && <div className="mt-5 flex gap-2">{action}</div>}
    </div>
  );
}

interface ErrorStateProps {
  /** One sentence: what happened. */
  title: string;
  children?: ReactNode;
  onRetry?: () => void;
  retrying?: boolean;
  className?: string;
}

export function ErrorState({ title, children, onRetry, retrying, className }: ErrorStateProps) {
  return (
    <div role="alert" className={className}>
      <EmptyState
        icon={<TriangleAlert className="text-danger" />}
        title={title}
        action={
          onRetry && (
            <Button icon={<RotateCw />} onClick={onRetry} busy={retrying}>
              Retry
            </Button>
          )
        }
      >
        {children}
      </EmptyState>
    </div>
  );
}
