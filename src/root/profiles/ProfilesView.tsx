import { ProfilesPage } from "../../profiles/ProfilesPage";
import { profilesInputs } from "./inputs";

export const ProfilesView = () => <ProfilesPage inputs={profilesInputs} />;
