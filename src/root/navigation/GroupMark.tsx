import { BrandMark, useStore } from "#kit";
import packageInfo from "../../../package.json";
import { roleLabel, sessionGroup } from "../session/session";
import { OrgBadge } from "../shell/OrgBadge";

/** At the head of the navigation: the open group, or the product where there is none. */
export function GroupMark({ collapsed = false }: { collapsed?: boolean }) {
  const group = useStore(sessionGroup);
  const role = useStore(roleLabel);
  if (group) return <OrgBadge {...group} orgId={group.id} roleLabel={role} collapsed={collapsed} />;
  return (
    <div className="flex items-center gap-2.5">
      <BrandMark className="size-8 rounded-m" />
      {!collapsed && (
        <span className="leading-tight">
          <span className="block font-semibold font-title">Kestrova</span>
          <span className="text-faint text-xs tabular-nums">v{packageInfo.version}</span>
        </span>
      )}
    </div>
  );
}
