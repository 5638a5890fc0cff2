import { samplePosting } from "../../ats/samples";
import { findTechnologies } from "./postingText";

const json = JSON.stringify(samplePosting);

export const baseline = () => JSON.parse(json);

export const findTechnologiesOfPosting = () => findTechnologies(samplePosting);
