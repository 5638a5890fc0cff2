/*
 * Hands the calendar page its inputs, built once outside rendering.
 */
import { InterviewCalendarPage } from "../../calendar/InterviewCalendarPage";
import { calendarInputs } from "./forCalendar";

export const InterviewsView = () => <InterviewCalendarPage inputs={calendarInputs} />;
