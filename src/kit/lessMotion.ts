/** Whether the system asks for it. What a style sheet moves heeds that by itself. */
export const wantsLessMotion = () => matchMedia("(prefers-reduced-motion: reduce)").matches;
