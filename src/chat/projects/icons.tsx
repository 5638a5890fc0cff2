import {
  Briefcase,
  Building2,
  Code2,
  Folder,
  GraduationCap,
  Heart,
  Landmark,
  Lightbulb,
  type LucideIcon,
  MapPin,
  Plane,
  Rocket,
  Star,
  Stethoscope,
  Target,
  Trophy,
  Users,
} from "lucide-react";
import type { ComponentProps, ReactElement } from "react";
import { IconButton, Popover } from "#kit";
import { normalizeProjectIconId, type ProjectIconId, projectIconIds } from "#lib/projects";

const projectIconComponents: Record<ProjectIconId, LucideIcon> = {
  folder: Folder,
  briefcase: Briefcase,
  "building-2": Building2,
  heart: Heart,
  star: Star,
  rocket: Rocket,
  "code-2": Code2,
  "graduation-cap": GraduationCap,
  stethoscope: Stethoscope,
  landmark: Landmark,
  plane: Plane,
  "map-pin": MapPin,
  users: Users,
  lightbulb: Lightbulb,
  target: Target,
  trophy: Trophy,
};

const projectIconComponent = (iconId: unknown) => projectIconComponents[normalizeProjectIconId(iconId)];

export function ProjectIcon({ iconId, className }: { iconId: unknown; className?: string }) {
  const Icon = projectIconComponent(iconId);
  return <Icon aria-hidden className={className} />;
}

interface IconChoice {
  value: unknown;
  onChange(iconId: ProjectIconId): void;
}

/** "map-pin" as "Map pin". */
const iconName = (id: string) => id[0]!.toUpperCase() + id.slice(1).replace("-2", "").replace("-", " ");

export function ProjectIconGrid({ value, onChange }: IconChoice) {
  return (
    <div role="listbox" aria-label="Project icon" className="grid w-fit grid-cols-8 gap-1">
      {projectIconIds.map((id) => {
        const isSelected = id === normalizeProjectIconId(value);
        return (
          <IconButton
            key={id}
            role="option"
            aria-selected={isSelected}
            label={iconName(id)}
            kind={isSelected ? "selected" : "quiet"}
            icon={<ProjectIcon iconId={id} className="size-4!" />}
            onClick={() => onChange(id)}
          />
        );
      })}
    </div>
  );
}

export function ProjectIconPicker({
  trigger,
  value,
  onChange,
}: IconChoice & { trigger: ReactElement<ComponentProps<"button">> }) {
  return (
    <Popover trigger={trigger} label="Choose project icon" className="p-3">
      {(close) => (
        <>
          <p className="mb-2 px-1 font-[560] text-faint text-xs">Project icon</p>
          <ProjectIconGrid
            value={value}
            onChange={(iconId) => {
              onChange(iconId);
              close();
            }}
          />
        </>
      )}
    </Popover>
  );
}
