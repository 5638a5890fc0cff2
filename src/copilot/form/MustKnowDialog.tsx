/*
 * Shows the questions and answers to study before an interview begins. The session store decides
 * whether it is open, so the briefing banner can open it without holding a reference to it. The
 * questions come from the prepared snapshot and the interview type, while the description joins
 * the form, the active interview and the snapshot.
 */
import { Button, Dialog, useStore } from "#kit";
import { buildMustKnowItems } from "#lib/assistant/mustKnow";
import { INTERVIEW_TYPES } from "#lib/interviews/catalog";
import { firstText } from "#lib/values";
import type { Copilot } from "../copilot";

export function MustKnowDialog({ copilot }: { copilot: Copilot }) {
  const { state, session } = copilot;
  const isOpen = useStore(state.session, ({ mustKnowOpen }) => mustKnowOpen);
  const snapshot = useStore(state.preparation, ({ assistantSnapshot }) => assistantSnapshot);
  const form = useStore(state.form, ({ meetingType, companyName }) => ({ meetingType, companyName }));
  const interview = useStore(copilot.activeInterview);
  if (!isOpen) return null;

  // The type chosen in the form goes before the one in the snapshot, which may be from an earlier
  // preparation.
  const type = firstText(form.meetingType, snapshot.interviewType);
  // The company is taken from the form first, but the title from the interview first. If both are
  // empty, the description says "This interview".
  const job = [
    firstText(form.companyName, interview?.companyName),
    firstText(interview?.title, snapshot.jobDescription.target_role),
  ];
  const close = () => session.setMustKnowOpen(false);
  // Without a type the questions are built for the first known one, though the description then
  // names none.
  return (
    <Dialog
      open
      title="Must know before joining"
      description={
        <>
          <p className="text-text">
            {[job.filter(Boolean).join(" · ") || "This interview", type].filter(Boolean).join(" · ")}
          </p>
          <p>Five common questions for this round - study the spoken answers below before you go live.</p>
        </>
      }
      closeLabel="Close must-know guide"
      onClose={close}
      zIndexClass="z-[125]"
      className="w-200"
      actions={
        <Button kind="primary" data-autofocus onClick={close}>
          Done
        </Button>
      }
    >
      <ol className="space-y-2.5">
        {buildMustKnowItems(snapshot.mustKnowItems, type || INTERVIEW_TYPES[0]).map(
          ({ question, answer }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: questions may repeat, and never move
            <li key={index} className="rounded-m bg-surface px-4 py-3.5">
              <p className="font-[560] text-accent-strong text-xs">Question {index + 1}</p>
              <h3 className="font-[620] text-m">{question}</h3>
              <p className="mt-1.5 whitespace-pre-wrap text-[15px] text-muted leading-relaxed">{answer}</p>
            </li>
          ),
        )}
      </ol>
    </Dialog>
  );
}
