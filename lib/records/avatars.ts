/** A chosen picture of a person or a group, as it travels. */
export interface AvatarUpload {
  mimeType: string;
  dataBase64: string;
}
