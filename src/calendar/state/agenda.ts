/** The interview whose details are open beside where it was pressed. */
import { userFacingError } from "#lib/backend/errors";
import { createStore } from "#lib/store";
import type { CalendarInputs } from "../calendarInputs";
import type { Entry } from "../model/entries";
import type { CalendarView } from "./view";

/**
 * Where the pressed element was in the window at that moment; it does not follow later scrolling.
 */
export interface AgendaAnchor {
  id: string;
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface OpenAgenda {
  anchor: AgendaAnchor;
  isLoading: boolean;
  error: string | null;
}

export type Agenda = ReturnType<typeof createAgenda>;

export function createAgenda({ interviews }: CalendarInputs, view: CalendarView) {
  const open = createStore<OpenAgenda | null>(null);

  async function openAgendaPopover({ id, interview, isHold }: Entry, element: Element): Promise<void> {
    const { x, y, width, height } = element.getBoundingClientRect();
    const anchor = { id, x, y, width, height };
    // Only an explicit `false` asks for a load; a missing flag counts as loaded, and a hold is
    // never fetched.
    const isLoading = interview.detailsLoaded === false && !isHold;
    view.selectedId.set(id);
    open.set({ anchor, isLoading, error: null });
    if (!isLoading) return;
    // Success and failure both become a value, so a failed load ends as text in the popover.
    const error = await interviews.loadInterviewDetail(id).then(
      () => null,
      (failure) => userFacingError(failure, "Could not load interview details."),
    );
    // Each press makes a new anchor object, so comparing identity drops an answer that comes after
    // closing, or after another press, even on the same interview.
    if (open.get()?.anchor === anchor) open.set({ anchor, isLoading: false, error });
  }

  return { open, openAgendaPopover, close: () => open.set(null) };
}
