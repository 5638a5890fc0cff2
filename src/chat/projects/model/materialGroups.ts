import { type HiringPathLayer, SYSTEM_MATERIAL_TYPES } from "#lib/projects";
import type { ProjectMaterial } from "#lib/records/projects";
import { asRecord } from "#lib/values";
import { newestFirst } from "./journal";

/** Made by the server from the hiring path; all others are journal entries. */
export function isSystemMaterial({ type, sourceRef }: ProjectMaterial): boolean {
  return (
    Object.values<string>(SYSTEM_MATERIAL_TYPES).includes(type) ||
    asRecord(sourceRef).kind === SYSTEM_MATERIAL_TYPES.captions
  );
}

interface MaterialGroups {
  profile?: ProjectMaterial;
  application?: ProjectMaterial;
  captions: ProjectMaterial[];
  scheduled: ProjectMaterial[];
  journal: ProjectMaterial[];
}

export function groupProjectMaterials(materials: readonly ProjectMaterial[]): MaterialGroups {
  const system = materials.filter(isSystemMaterial);
  const hasType = (layer: HiringPathLayer) => (material: ProjectMaterial) =>
    material.type === SYSTEM_MATERIAL_TYPES[layer];
  const liesIn = (layer: HiringPathLayer) => (material: ProjectMaterial) =>
    asRecord(material.sourceRef).layer === layer;
  const one = (layer: HiringPathLayer) => system.find(hasType(layer)) ?? system.find(liesIn(layer));
  const all = (layer: HiringPathLayer) =>
    system
      .filter((material) => hasType(layer)(material) || liesIn(layer)(material))
      .sort((a, b) => newestFirst(b, a));
  return {
    profile: one("profile"),
    application: one("application"),
    captions: all("captions"),
    scheduled: all("scheduled"),
    journal: materials.filter((material) => !isSystemMaterial(material)).sort(newestFirst),
  };
}
