/** The page is built from elements and texts, so that nothing of a payload is ever read as markup. */

export type Child = Node | string | false | null | undefined;

export const byId = (id: string) => document.getElementById(id)!;

const present = (children: Child[]) => children.filter((child): child is Node | string => Boolean(child));

export function fill(parent: Element, ...children: Child[]): void {
  parent.replaceChildren(...present(children));
}

export function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  className: string,
  ...children: Child[]
) {
  const made = Object.assign(document.createElement(tag), { className });
  fill(made, ...children);
  return made;
}

export const div = (className: string, ...children: Child[]) => element("div", className, ...children);
export const span = (className: string, ...children: Child[]) => element("span", className, ...children);

interface ButtonLook {
  /** Read out and shown as the tooltip, where the button's content does not say it. */
  label?: string;
  isOn?: boolean;
}

export function setLook(button: HTMLElement, { label, isOn }: ButtonLook): void {
  if (label) Object.assign(button, { ariaLabel: label, title: label });
  if (isOn !== undefined) button.ariaPressed = String(isOn);
}

export function button(
  className: string,
  { onClick, ...look }: ButtonLook & { onClick?: (event: MouseEvent) => void },
  ...children: Child[]
): HTMLButtonElement {
  const made = element("button", className, ...children);
  setLook(made, look);
  if (onClick) made.addEventListener("click", onClick);
  return made;
}

/** The colour that the element's own styles mix theirs from. */
export function tinted<Made extends HTMLElement>(made: Made, color: string): Made {
  if (CSS.supports("color", color)) made.style.setProperty("--tint", color);
  return made;
}

/** For markup that is ours, or that was escaped where it was made. */
export function fromMarkup(html: string): DocumentFragment {
  return Object.assign(document.createElement("template"), { innerHTML: html }).content;
}

/** Calls `draw` only when it is given something else than the last time. */
export function whenChanged<Shown>(draw: (shown: Shown) => void): (shown: Shown) => void {
  let drawn: string | undefined;
  return (shown) => {
    const key = JSON.stringify(shown);
    if (key !== drawn) draw(shown);
    drawn = key;
  };
}
