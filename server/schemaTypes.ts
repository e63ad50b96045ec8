import { COMMUNITY_TYPES } from './types/communityTypes';
import { MEDICATION_TYPES } from './types/medicationTypes';
import { RESIDENT_TYPES } from './types/residentTypes';
import { EMPTY, type SchemaType } from './types/schemaType';
import { SERVICES_TYPES } from './types/servicesTypes';

const ALL = { ...COMMUNITY_TYPES, ...RESIDENT_TYPES, ...MEDICATION_TYPES, ...SERVICES_TYPES };
export type TypeName = keyof typeof ALL;
export const TYPES: Readonly<Record<TypeName, SchemaType>> = ALL;

/** Returns the names and kinds of a type's plain fields. */
export function plainFields(type: TypeName): [name: string, kind: string][] {
  return Object.keys(EMPTY).flatMap((kind) => {
    const names = TYPES[type][kind as keyof typeof EMPTY]?.split(/\s+/) ?? [];
    return names.map((name): [string, string] => [name, kind]);
  });
}
