/** The forms of answer that a model is asked for, as JSON Schema; endpoints that heed it want every field named. */

export const TEXT = { type: "string" };

export const listOf = (items: object) => ({ type: "array", items });

export const recordOf = (properties: Record<string, object>) => ({
  type: "object",
  properties,
  required: Object.keys(properties),
  additionalProperties: false,
});
