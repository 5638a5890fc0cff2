/*
 * Holds two pieces of text about getting access to groups, each of which offers a mail link only
 * if a contact address is configured.
 */
import { PARTNER_CONTACT_EMAIL } from "#client/backend/environment";

/**
 * An address of nothing but spaces becomes empty here, and both texts then leave out their contact
 * part.
 */
const address = PARTNER_CONTACT_EMAIL.trim();

function ContactLink() {
  return (
    <a
      href={`mailto:${address}`}
      className="font-[550] text-accent-strong underline-offset-3 hover:underline"
    >
      {address}
    </a>
  );
}

/** A build may name nobody to write to. */
export function PartnerNotice() {
  return (
    <>
      This feature is exclusive for allowed partners.
      {address && (
        <>
          {" "}
          Please reach out <ContactLink />.
        </>
      )}
    </>
  );
}

export function WaysToGroup() {
  // The full stop stands outside the condition, so the sentence ends properly with or without the
  // contact.
  return (
    <>
      Request to join a discoverable group below
      {address && (
        <>
          , or contact <ContactLink /> for partner group creation
        </>
      )}
      .
    </>
  );
}
