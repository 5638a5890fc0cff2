import { Copy, Ellipsis, Pencil, Plus, RotateCw, Trash2, WandSparkles } from "lucide-react";
import { useState } from "react";
import {
  AttentionDot,
  Badge,
  Button,
  Chip,
  Clipped,
  IconButton,
  Kbd,
  LinkButton,
  Menu,
  SegmentedControl,
  Tabs,
} from "..";

const ignore = () => {};

export function Actions() {
  const [tab, setTab] = useState("runs");
  const [format, setFormat] = useState("pdf");
  return (
    <>
      <div className="flex flex-wrap items-center gap-2">
        <Button kind="primary" icon={<WandSparkles />}>
          Generate
        </Button>
        <Button icon={<Plus />}>Add job row</Button>
        <Button kind="quiet">Cancel</Button>
        <Button kind="danger" icon={<Trash2 />}>
          Delete
        </Button>
      </div>
      <div className="flex flex-wrap items-center gap-2">
        <Button kind="primary" busy>
          Signing in…
        </Button>
        <Button kind="primary" disabled>
          Save
        </Button>
        <Button kind="selected">New only</Button>
        <Button size="s">Small</Button>
        <LinkButton className="ml-1">Back to sign in</LinkButton>
      </div>
      <div className="flex flex-wrap items-center gap-1">
        <IconButton label="Refresh" icon={<RotateCw />} />
        <IconButton label="Edit" icon={<Pencil />} />
        <IconButton label="Copy" kind="plain" icon={<Copy />} />
        <IconButton label="Generate" kind="selected" icon={<WandSparkles />} />
        <IconButton label="Loading" busy icon={<RotateCw />} />
        <Menu
          label="Profile actions"
          trigger={<IconButton label="More actions" icon={<Ellipsis />} />}
          entries={[
            { label: "Edit profile", icon: <Pencil />, hint: "E", onSelect: ignore },
            { label: "Duplicate", icon: <Copy />, onSelect: ignore },
            { heading: "Show" },
            { label: "Shared profiles", checked: true, onSelect: ignore },
            { label: "Archived", checked: false, onSelect: ignore },
            "separator",
            { label: "Delete", icon: <Trash2 />, danger: true, onSelect: ignore },
          ]}
        />
      </div>
      <div className="flex flex-wrap items-center gap-3">
        <Tabs
          label="Jobs"
          active={tab}
          onChange={setTab}
          tabs={[
            { id: "runs", label: "Runs" },
            { id: "prompt", label: "Prompt", badge: <AttentionDot /> },
            { id: "style", label: "Style" },
          ]}
        />
        <SegmentedControl
          label="Format"
          value={format}
          onChange={setFormat}
          segments={[
            { value: "pdf", label: "PDF" },
            { value: "docx", label: "DOCX" },
          ]}
        />
      </div>
    </>
  );
}

export function Labels() {
  return (
    <>
      <div className="flex flex-wrap items-center gap-2">
        {["Kubernetes", "Go", "TypeScript", "React", "Python"].map((name, index) => (
          <Chip key={name} hue={(index * 83 + 130) % 360}>
            {name}
          </Chip>
        ))}
        <Chip onRemove={ignore}>Remote</Chip>
      </div>
      <div className="flex flex-wrap items-center gap-2">
        <Chip tone="accent">Selected</Chip>
        <Chip tone="success">Applied</Chip>
        <Chip tone="warning">Queued</Chip>
        <Chip tone="danger">Failed</Chip>
        <Chip tone="info">Draft</Chip>
        <Badge count={3} label="unread messages" />
        <Badge count={140} />
        <AttentionDot />
        <Kbd>/</Kbd>
      </div>
      <Clipped className="w-60 font-[560]">Senior Backend Engineer, Payments and Ledger Platform</Clipped>
      <Clipped className="w-60 font-[560]">کارشناس ارشد پشتیبانی فنی و توسعه کسب‌وکار بین‌المللی</Clipped>
    </>
  );
}
