/** Where interviews are recorded until the person chooses another folder. */
export function defaultRecordingsFolder(videosDir: string): string {
  return `${videosDir}/Kestrova-Interview-Recordings`;
}
