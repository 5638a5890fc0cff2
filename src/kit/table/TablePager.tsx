import { ChevronLeft, ChevronRight } from "lucide-react";
import { clamp } from "#lib/values";
import { IconButton } from "../actions/Button";
import { SelectMenu } from "../selects/SelectMenu";
import { PageNumberControl } from "./PageNumberControl";

interface TablePagerProps {
  page: number;
  totalPages: number;
  pageSize: number;
  pageSizes: readonly number[];
  /** Which rows are shown, of how many. */
  range: string;
  onPageChange(page: number): void;
  onPageSizeChange(size: number): void;
}

/** At the right end of a table's foot. */
export function TablePager({
  page,
  totalPages,
  pageSize,
  pageSizes,
  range,
  onPageChange,
  onPageSizeChange,
}: TablePagerProps) {
  const goTo = (wanted: number) => onPageChange(clamp(wanted, 1, Math.max(1, totalPages)));
  return (
    <div className="ml-auto flex flex-wrap items-center gap-2 tabular-nums">
      Rows per page
      <SelectMenu
        ariaLabel="Rows per page"
        value={String(pageSize)}
        options={pageSizes.map(String).map((size) => ({ value: size, label: size }))}
        onChange={(size) => onPageSizeChange(Number(size))}
        dropdownDirection="up"
        panelMinWidth={88}
        triggerClassName="h-8 rounded-[9px] px-2.5 text-xs"
        className="w-18"
      />
      <span aria-hidden>·</span>
      {/* What a search or a filter has found is heard, too. */}
      <span role="status">{range}</span>
      <IconButton
        size="s"
        label="Previous"
        icon={<ChevronLeft />}
        disabled={page <= 1}
        onClick={() => goTo(page - 1)}
      />
      <PageNumberControl page={page} totalPages={totalPages} onPageChange={goTo} />
      <IconButton
        size="s"
        label="Next"
        icon={<ChevronRight />}
        disabled={page >= totalPages}
        onClick={() => goTo(page + 1)}
      />
    </div>
  );
}
