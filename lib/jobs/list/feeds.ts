import { createId } from "../../ids";
import { asList, asRecord, asText, distinctTexts, isFiniteNumber, isRecord, trimmedText } from "../../values";
import {
  type ColumnFilters,
  emptyFilterExpression,
  type FilterExpression,
  isFilterExpressionEmpty,
  normalizeColumnFilters,
  normalizeFilterExpression,
} from "./filterRules";
import { type JobSort, type JobSortScopes, normalizeSort, normalizeSortScopeMap } from "./sorting";

export const MAX_FEED_NAME_LENGTH = 80;
export const MAX_JOB_FEEDS = 50;

/** The whole filter and sort state of the job list. */
export interface JobFilterSnapshot {
  searchQuery: string;
  columnFilters: ColumnFilters;
  filterExpression: FilterExpression;
  sort: JobSort;
  sortScopeByKey: JobSortScopes;
  selectedProfileIds: string[];
  showNewJobsOnly: boolean;
}

/** A saved search. */
export interface JobFeed {
  id: string;
  name: string;
  createdAt: number;
  snapshot: JobFilterSnapshot;
}

export function normalizeFeedSnapshot(value: unknown): JobFilterSnapshot {
  const stored = asRecord(value);
  const expression = normalizeFilterExpression(stored.filterExpression);
  return {
    searchQuery: asText(stored.searchQuery),
    columnFilters: normalizeColumnFilters(stored.columnFilters),
    filterExpression: isFilterExpressionEmpty(expression) ? emptyFilterExpression() : expression,
    sort: normalizeSort(stored.sort),
    sortScopeByKey: normalizeSortScopeMap(stored.sortScopeByKey),
    selectedProfileIds: distinctTexts(stored.selectedProfileIds),
    showNewJobsOnly: stored.showNewJobsOnly === true,
  };
}

function feedName(value: unknown): string {
  return trimmedText(value).slice(0, MAX_FEED_NAME_LENGTH);
}

/** Reads a stored list; entries without a name are dropped, repeated ids renewed. */
export function normalizeJobFeeds(value: unknown, now: number, newId = createId): JobFeed[] {
  const feeds = new Map<string, JobFeed>();
  for (const entry of asList(value)) {
    if (feeds.size === MAX_JOB_FEEDS) break;
    const name = isRecord(entry) && feedName(entry.name);
    if (!name) continue;
    const storedId = trimmedText(entry.id);
    const id = storedId && !feeds.has(storedId) ? storedId : newId();
    const createdAt = isFiniteNumber(entry.createdAt) ? entry.createdAt : now;
    feeds.set(id, { id, name, createdAt, snapshot: normalizeFeedSnapshot(entry.snapshot) });
  }
  return [...feeds.values()];
}

export function createJobFeed(
  name: string,
  snapshot: JobFilterSnapshot,
  now: number,
  newId = createId,
): JobFeed {
  return {
    id: newId(),
    name: feedName(name) || "Saved search",
    createdAt: now,
    snapshot: normalizeFeedSnapshot(snapshot),
  };
}

export const TOO_MANY_FEEDS_MESSAGE = `You can save up to ${MAX_JOB_FEEDS} feeds. Delete one first.`;

/**
 * Adds a feed, or lets it take the place and the id of the one with the same name in any letter case.
 * Null when there is no room for another: the list would lose it at the next start.
 */
export function saveJobFeed(feeds: readonly JobFeed[], feed: JobFeed): JobFeed[] | null {
  const name = feed.name.toLowerCase();
  const index = feeds.findIndex((saved) => saved.name.toLowerCase() === name);
  if (index >= 0) return feeds.with(index, { ...feed, id: feeds[index]!.id });
  return feeds.length < MAX_JOB_FEEDS ? [...feeds, feed] : null;
}

/** Tells the feed whose view is shown. */
export function sameFeedSnapshot(a: unknown, b: unknown): boolean {
  return JSON.stringify(normalizeFeedSnapshot(a)) === JSON.stringify(normalizeFeedSnapshot(b));
}
