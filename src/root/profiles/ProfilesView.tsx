import { ProfilesPage } from "../../profiles/ProfilesPage";
import { profilesInputs } from "./forProfiles";

export const ProfilesView = () => <ProfilesPage inputs={profilesInputs} />;
