import { expect, test } from "vitest";
import { findTechnologies, roleLabelFromText, technologiesOfPosting } from "./postingText";

test.each([
  [
    "Node.js/TypeScript services on k8s, PostgreSQL and C++.",
    ["Node.js", "TypeScript", "Kubernetes", "PostgreSQL", "C++"],
  ],
  [
    "ASP.NET Core, .NET and React Native; CI with GitHub Actions",
    ["ASP.NET Core", ".NET", "React Native", "GitHub Actions"],
  ],
  ["Written in Go, React or R (REST APIs)", ["Go", "React", "R", "REST API"]],
  [
    "Go to market in a series C company; R&D rests. React to the rest, React swiftly, go swift with JSON.",
    [],
  ],
  [
    "Spark on Apache Kafka, Tailwind, PowerBI, ArgoCD, Flink, sklearn, RESTful Nest.js",
    [
      "Apache Spark",
      "Kafka",
      "Tailwind CSS",
      "Power BI",
      "Argo CD",
      "Apache Flink",
      "scikit-learn",
      "REST API",
      "NestJS",
    ],
  ],
  ["Réduction, Côte, Rückfragen. Go To Market for C$130K, a spark of joy, the Apache License 2.0", []],
  [
    "Vue d'ensemble\nEn vue de la clôture, vous tenez les tableaux de bord.\nTableau de bord. Measure the airflow.",
    [],
  ],
  ["Vue ou React, Tableau et Airflow", ["Vue.js", "React", "Tableau", "Airflow"]],
  ["X-Ray Certification. Our Phoenix, AZ office pays TS/SCI cleared staff at acme.net", []],
])("%j names %j", (text, names) => expect(findTechnologies(text)).toEqual(names));

test.each([
  [
    "Docker (h/f) au port de Marseille. Permis C et CE, fret Express. Je helm is verplicht: Helm dragen! Rust en orde.",
    [],
  ],
  ["Docker and Helm on Linux, some C", ["Docker", "Helm", "Linux", "C"]],
])("the posting %j asks for %j", (posting, names) => expect(technologiesOfPosting(posting)).toEqual(names));

test.each([
  ["\n- Senior Chef\nWe cook", "Senior Chef"],
  ["---\n## **Platform Engineer** (C#) ##\nWe run", "Platform Engineer (C#)"],
  ["[*Staff* Nurse](https://a.example/b)", "Staff Nurse"],
  ["• AB • C", "• AB • C"],
  ["**Administrator*in / Techniker*in**", "Administrator*in / Techniker*in"],
  [" ", ""],
])("posting %j is for %j", (text, label) => expect(roleLabelFromText(text)).toBe(label));
