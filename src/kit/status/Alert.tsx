import type { ReactNode } from "react";
import { classNames } from "../classNames";

const ALERT_TONES = {
  danger: "bg-danger/12 text-danger",
  success: "bg-success/12 text-success",
  info: "bg-info/12 text-info",
};

interface AlertProps {
  tone?: keyof typeof ALERT_TONES;
  children: ReactNode;
  className?: string;
}

/** What came of an action, told where it was done. It stays until the next one; a toast goes by itself. */
export function Alert({ tone = "danger", children, className }: AlertProps) {
  return (
    <p
      role={tone === "danger" ? "alert" : "status"}
      className={classNames("rounded-m px-3.5 py-2.5 font-[520]", ALERT_TONES[tone], className)}
    >
      {children}
    </p>
  );
}
