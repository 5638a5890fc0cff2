export interface TailorCreditsState {
  /** -1 while the figures are not loaded. */
  remaining: number;
  limit: number;
  /** The credit day, "YYYY-MM-DD"; it begins at 09:00 UTC. */
  dateKey: string;
  nextRefreshAt: number;
}
