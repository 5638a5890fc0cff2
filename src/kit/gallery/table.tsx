import { CalendarPlus, Trash2, WandSparkles } from "lucide-react";
import { useState } from "react";
import {
  Chip,
  Clipped,
  companyLabelStyle,
  headerFilterInputClassName,
  headerSelectTriggerClassName,
  IconButton,
  PageNumberControl,
  ProfileNameChip,
  ResizableHeaderCell,
  SelectMenu,
  SortableHeaderWithFilter,
  Table,
  TableCell,
  TableCheckbox,
  TableRow,
  useColumnResize,
} from "..";
import { galleryProfiles } from "./people";

const jobs = [
  { id: "1", title: "Staff Platform Engineer", company: "Northwind Health", tech: "Kubernetes", hue: 130 },
  { id: "2", title: "Senior Backend Engineer, Payments", company: "Lumen Pay", tech: "Java", hue: 110 },
  { id: "3", title: "Machine Learning Engineer", company: "Orchard Robotics", tech: "Python", hue: 20 },
  { id: "4", title: "Frontend Engineer, Design Systems", company: "Fathom Studio", tech: "React", hue: 250 },
];

const columns = [
  { key: "posting", label: "Posting" },
  { key: "company", label: "Company", labelStyle: companyLabelStyle },
  { key: "tech", label: "Tech" },
  { key: "profile", label: "Profile" },
];

export function JobsTable() {
  const [widths, setWidths] = useState<Record<string, number>>({
    posting: 300,
    company: 220,
    tech: 180,
    profile: 220,
  });
  const [sort, setSort] = useState<{ key: string; dir: "asc" | "desc" }>({ key: "posting", dir: "desc" });
  const [selected, setSelected] = useState<string[]>(["3"]);
  const [page, setPage] = useState(1);
  const { handleResizeStart } = useColumnResize(widths, (key, width) =>
    setWidths((held) => ({ ...held, [key]: width })),
  );
  const toggle = (id: string, isOn: boolean) =>
    setSelected((held) => (isOn ? [...held, id] : held.filter((other) => other !== id)));

  return (
    <>
      <Table>
        <thead>
          <tr>
            <th className="w-14 border-line border-b pl-4 text-left align-top">
              <TableCheckbox
                checked={selected.length === jobs.length}
                indeterminate={selected.length > 0 && selected.length < jobs.length}
                onChange={(isOn) => setSelected(isOn ? jobs.map(({ id }) => id) : [])}
                title="Select page"
              />
            </th>
            {columns.map(({ key, label, labelStyle }) => (
              <ResizableHeaderCell
                key={key}
                columnKey={key}
                width={widths[key]}
                onResizeStart={handleResizeStart}
                className="border-line border-b"
              >
                <SortableHeaderWithFilter
                  label={label}
                  colKey={key}
                  activeKey={sort.key}
                  dir={sort.dir}
                  labelStyle={labelStyle}
                  onSortClick={(next) =>
                    setSort({ key: next, dir: sort.key === next && sort.dir === "asc" ? "desc" : "asc" })
                  }
                  filter={
                    key === "tech" ? (
                      <SelectMenu
                        ariaLabel="Filter by tech stack"
                        value=""
                        options={[{ value: "", label: "All" }]}
                        onChange={() => {}}
                        triggerClassName={headerSelectTriggerClassName}
                        className="w-full"
                      />
                    ) : (
                      <input className={headerFilterInputClassName} placeholder="Filter… (Enter)" />
                    )
                  }
                />
              </ResizableHeaderCell>
            ))}
            <th className="border-line border-b" />
          </tr>
        </thead>
        <tbody>
          {jobs.map((job, index) => (
            <TableRow key={job.id} selected={selected.includes(job.id)}>
              <TableCell>
                <TableCheckbox
                  checked={selected.includes(job.id)}
                  onChange={(isOn) => toggle(job.id, isOn)}
                  ariaLabel={`Select ${job.title}`}
                />
              </TableCell>
              <TableCell style={{ maxWidth: widths.posting }}>
                <Clipped className="font-[560]">{job.title}</Clipped>
              </TableCell>
              <TableCell>{job.company}</TableCell>
              <TableCell>
                <Chip hue={job.hue}>{job.tech}</Chip>
              </TableCell>
              <TableCell>
                <ProfileNameChip
                  profile={galleryProfiles[index]}
                  label={galleryProfiles[index]?.name ?? "Former profile"}
                />
              </TableCell>
              <TableCell className="text-right">
                <IconButton size="s" label="Register interview" icon={<CalendarPlus />} />
                <IconButton size="s" kind="selected" label="Generate" icon={<WandSparkles />} />
                <IconButton size="s" label="Delete" icon={<Trash2 />} />
              </TableCell>
            </TableRow>
          ))}
        </tbody>
      </Table>
      <footer className="flex items-center justify-end px-4 py-2.5">
        <PageNumberControl page={page} totalPages={16} onPageChange={setPage} />
      </footer>
    </>
  );
}
