import { CalendarDays, Mail, Plus, RefreshCw, Unlink, X } from "lucide-react";
import { Alert, Button, IconButton, useStore } from "#kit";
import { LegendRow, SidebarSection } from "../sidebar/SidebarParts";
import { useCalendar } from "../state/calendar";
import { GmailInboxPopover } from "./GmailInboxPopover";

const GmailLogo = () => <Mail aria-hidden className="size-4! text-danger" />;
const GoogleCalendarLogo = () => (
  <CalendarDays aria-hidden className="inline size-4! align-[-3px] text-info" />
);

function GoogleProductIconPair() {
  return (
    <span className="flex items-center gap-1">
      <GmailLogo />
      <GoogleCalendarLogo />
    </span>
  );
}

export function GoogleAccountsCard() {
  const { google, view, inputs } = useCalendar();
  const { accounts } = google;
  const serverUrl = useStore(inputs.workspace, (workspace) => workspace.serverUrl);
  const rows = useStore(google.accountMeta);
  const hiddenCalendarKeys = useStore(
    view.legend,
    ({ hiddenGoogleCalendarKeys }) => hiddenGoogleCalendarKeys,
  );
  const { isRefreshing, work, error } = useStore(accounts.card);
  const refused = useStore(accounts.status).accounts.map((account) => account.error);
  const isConnecting = work === "connecting";

  return (
    <SidebarSection
      title="Google"
      icon={<GoogleProductIconPair />}
      actions={
        <>
          <IconButton
            size="s"
            label="Refresh Google accounts"
            icon={<RefreshCw />}
            busy={isRefreshing}
            disabled={work !== null}
            onClick={accounts.refresh}
          />
          <IconButton
            size="s"
            label={rows.length > 0 ? "Add Google account" : "Connect Google"}
            icon={<Plus />}
            busy={isConnecting}
            disabled={work !== null}
            onClick={accounts.connect}
          />
          {isConnecting && (
            <IconButton size="s" label="Cancel connect" icon={<X />} onClick={accounts.cancelConnect} />
          )}
        </>
      }
    >
      {rows.length === 0 ? (
        <>
          <p className="mb-1 px-1.5 text-faint text-xs">
            Connect Gmail and Google Calendar to overlay external events and read unread mail.
          </p>
          <Button size="s" icon={<GmailLogo />} busy={isConnecting} onClick={accounts.connect}>
            {isConnecting ? "Waiting for Google…" : "Connect Google"}
          </Button>
        </>
      ) : (
        <ul>
          {rows.map(({ id, key, email, eventCount }) => (
            <LegendRow
              key={id}
              kind="calendar"
              name={email}
              label={
                <span className="text-xs">
                  <GoogleCalendarLogo /> {email}
                </span>
              }
              eventCount={eventCount}
              isVisible={!hiddenCalendarKeys.includes(key)}
              onToggle={() => view.toggleHidden("hiddenGoogleCalendarKeys", key)}
            >
              <GmailInboxPopover serverUrl={serverUrl} integrationId={id} email={email} />
              <IconButton
                size="s"
                label={`Disconnect ${email}`}
                icon={<Unlink />}
                disabled={work !== null}
                onClick={() => accounts.disconnect(id)}
              />
            </LegendRow>
          ))}
        </ul>
      )}
      {[error, ...refused].filter(Boolean).map((text) => (
        <Alert key={text} className="mt-1 text-xs">
          {text}
        </Alert>
      ))}
    </SidebarSection>
  );
}
