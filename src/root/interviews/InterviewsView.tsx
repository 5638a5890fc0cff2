import { InterviewCalendarPage } from "../../calendar/InterviewCalendarPage";
import { calendarInputs } from "./inputs";

export const InterviewsView = () => <InterviewCalendarPage inputs={calendarInputs} />;
