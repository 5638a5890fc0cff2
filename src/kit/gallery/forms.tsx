import { Mail, MapPin } from "lucide-react";
import { useState } from "react";
import { buildCountryOptions } from "#lib/countries/countries";
import type { JobRegionCode } from "#lib/records/jobs";
import {
  CalendarDateField,
  CheckboxControl,
  ChoiceCards,
  ColorSwatches,
  Field,
  JobLocationRegionSelect,
  ProfilePickerSelect,
  SearchField,
  SelectMenu,
  Slider,
  Switch,
  TextArea,
  TextInput,
  TimeZoneSelect,
} from "..";
import { GALLERY_CLIENT, galleryProfiles } from "./people";

export function Fields() {
  const [query, setQuery] = useState("");
  const [name, setName] = useState("Maya Ruiz");
  const [day, setDay] = useState("2026-03-14");
  return (
    <>
      <SearchField value={query} onChange={setQuery} placeholder="Search jobs… (Enter)" />
      <Field label="Full name">
        <TextInput value={name} onChange={(event) => setName(event.target.value)} />
      </Field>
      <Field label="Email" icon={<Mail />} error="This address is not well formed.">
        <TextInput type="email" defaultValue="maya@example" />
      </Field>
      <Field label="Phone" aside="Optional" hint="Shown on the resume as you type it.">
        <TextInput placeholder="+1 512 555 0100" />
      </Field>
      <Field label="Client id">
        <TextInput defaultValue="c_91f04a" disabled />
      </Field>
      <Field label="Summary">
        <TextArea defaultValue="Platform engineer with nine years in payments. Built the ledger that moves two billion a year." />
      </Field>
      <Field label="Day">
        <CalendarDateField value={day} onChange={setDay} />
      </Field>
    </>
  );
}

export function Selects() {
  const [country, setCountry] = useState("US");
  const [zone, setZone] = useState("America/Chicago");
  const [regions, setRegions] = useState<JobRegionCode[]>(["US", "EU"]);
  const [profileIds, setProfileIds] = useState<string[]>(["maya"]);
  const [isOn, setOn] = useState(true);
  const [isChecked, setChecked] = useState(true);
  const [layout, setLayout] = useState("left");
  const [color, setColor] = useState("green");
  const [opacity, setOpacity] = useState(60);
  return (
    <>
      <Field label="Country" icon={<MapPin />}>
        <SelectMenu
          ariaLabel="Select country"
          value={country}
          options={buildCountryOptions()}
          onChange={setCountry}
          panelMinWidth={280}
        />
      </Field>
      <Field label="Timezone">
        <TimeZoneSelect ariaLabel="Select timezone" value={zone} onChange={setZone} />
      </Field>
      <ProfilePickerSelect
        profiles={galleryProfiles}
        currentClientId={GALLERY_CLIENT}
        syncEnabled
        selectedIds={profileIds}
        onChange={setProfileIds}
        allowEmpty
      />
      <JobLocationRegionSelect value={regions} onChange={setRegions} />
      <ChoiceCards
        label="Navigation"
        value={layout}
        onChange={setLayout}
        choices={[
          { value: "left", label: "Left sidebar", helper: "Labels beside the icons" },
          { value: "top", label: "Top bar", helper: "More room for tables" },
        ]}
      />
      <ColorSwatches
        label="Colour"
        value={color}
        onChange={setColor}
        choices={[
          { value: "green", label: "Green", sample: "#22c55e" },
          { value: "violet", label: "Violet", sample: "#8b5cf6" },
          { value: "orange", label: "Orange", sample: "#f97316" },
        ]}
      />
      <Slider aria-label="Opacity" min={0} max={100} value={opacity} onChange={setOpacity} />
      <div className="flex flex-wrap items-center gap-4">
        <Switch checked={isOn} onCheckedChange={setOn} aria-label="Notices" />
        <Switch checked={!isOn} onCheckedChange={(next) => setOn(!next)} aria-label="Sound" />
        <Switch size="sm" checked={isOn} onCheckedChange={setOn} aria-label="Small" />
        <Switch checked disabled onCheckedChange={setOn} aria-label="Disabled" />
        <CheckboxControl checked={isChecked} onChange={setChecked} ariaLabel="Ticked" />
        <CheckboxControl checked={false} onChange={setChecked} ariaLabel="Empty" />
        <CheckboxControl checked={false} indeterminate onChange={setChecked} ariaLabel="Some" />
        <CheckboxControl checked disabled onChange={setChecked} ariaLabel="Disabled" />
      </div>
    </>
  );
}
