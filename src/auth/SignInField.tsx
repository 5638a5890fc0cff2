import type { ReactElement } from "react";
import { Field } from "../kit";

/** The size of the selects between the text inputs of the form. */
export const SIGN_IN_SELECT_TRIGGER_CLASS = "h-10 rounded-[12px] px-3 text-s";

interface SignInFieldProps {
  label: string;
  icon?: ReactElement;
  children: ReactElement;
  className?: string;
}

/** A caption with its sign in the accent's colour, over the control that a press on it focuses. */
export function SignInField({ icon, ...field }: SignInFieldProps) {
  return (
    <Field
      {...field}
      icon={
        icon && (
          <span aria-hidden className="text-accent [&>svg]:size-4">
            {icon}
          </span>
        )
      }
    />
  );
}
