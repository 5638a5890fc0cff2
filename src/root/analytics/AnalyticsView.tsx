/*
 * Binds the analytics page to this app's own stores and actions.
 */
import { AnalyticsPage } from "../../analytics/AnalyticsPage";
import { analyticsInputs } from "./forAnalytics";

export const AnalyticsView = () => <AnalyticsPage inputs={analyticsInputs} />;
