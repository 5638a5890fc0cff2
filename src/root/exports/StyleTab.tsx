import { ResumeStyleTools } from "../../tailoring/style/ResumeStyleTools";
import { sources, style } from "./forStyle";

export const StyleTab = () => <ResumeStyleTools style={style} sources={sources} />;
