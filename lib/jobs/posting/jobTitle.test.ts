import { expect, test } from "vitest";
import { plainJobTitle } from "./jobTitle";

test.each([
  ["Registered Nurse - ICU Step Down (Nights)", "Registered Nurse - ICU Step Down (Nights)"],
  ["Software Engineer (Senior) | Acme+ (Inc.)", "Software Engineer (Senior)"],
  ["Job Application for Line Cook at Acme+ (Inc.)", "Line Cook"],
  ["Acme+ (Inc.) - Requirements Engineer, Benefits", "Requirements Engineer, Benefits"],
  ["Projektleiter Gebäudetechnik (m/w/d) in Kiel", "Projektleiter Gebäudetechnik in Kiel"],
  ["Acme+ (Inc.) | Cook | Remote", "Cook"],
  ["Journeyman Electrician - job post", "Journeyman Electrician"],
  ["Nurse (Nights) - $5,000 Sign-On Bonus!", "Nurse (Nights)"],
  ["Comptable (H/F)", "Comptable"],
  ["Pflegefachkraft m/w/d - ", "Pflegefachkraft"],
  ["Special needs Teacher, Descriptive Geometry", "Special needs Teacher, Descriptive Geometry"],
  ["Job Title: Director of IS Operations", "Director of IS Operations"],
  ["Administrator*in / Techniker*in", "Administrator*in / Techniker*in"],
  ["About the job", ""],
  ["Full Job Description:", ""],
  ["Descripción del puesto", ""],
  ["Über uns", ""],
  ["We are looking for a nurse to join", ""],
  ["Acme is an award-winning maker of clocks that", ""],
  ["Are you a cook?", ""],
  ["COOKS NEEDED!!! $20/hr", ""],
  ["Acme+ (Inc.)", ""],
  ["-", ""],
])("%j names %j", (title, plain) => expect(plainJobTitle(title, "Acme+ (Inc.)")).toBe(plain));
