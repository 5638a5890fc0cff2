import type { ReactElement } from "react";
import { Field } from "#kit";

/** The size of the selects between the text inputs of the form. */
export const SIGN_IN_SELECT_TRIGGER_CLASS = "h-10 rounded-[12px] px-3 text-s";

interface SignInFieldProps {
  /** By which the form finds a control that has no name of its own. */
  name?: string;
  label: string;
  icon?: ReactElement;
  children: ReactElement;
  required?: boolean;
  className?: string;
}

/** A caption with its sign in the accent's colour, over the control that a press on it focuses. */
export function SignInField({ name, icon, ...field }: SignInFieldProps) {
  return (
    <div data-field={name} className="contents">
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
    </div>
  );
}
