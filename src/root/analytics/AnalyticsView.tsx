import { AnalyticsPage } from "../../analytics/AnalyticsPage";
import { analyticsInputs } from "./inputs";

export const AnalyticsView = () => <AnalyticsPage inputs={analyticsInputs} />;
