import { useEffect, useState } from "react";
import { createPreviewUrl, type PreviewKind } from "./files";

interface FilePreview {
  url: string | null;
  hasFailed: boolean;
}

const COMING: FilePreview = { url: null, hasFailed: false };
const FAILED: FilePreview = { url: null, hasFailed: true };

/** Fetches a file that can be shown, and lets go of it again. One that can only be downloaded is fetched then. */
export function useFilePreview(
  fetchFile: (assetId: string) => Promise<Blob>,
  assetId: string,
  kind: PreviewKind | undefined,
) {
  const [preview, setPreview] = useState(COMING);
  const [tries, setTries] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each try anew
  useEffect(() => {
    if (!kind) return;
    let url: string | null = null;
    let isWanted = true;
    setPreview(COMING);
    fetchFile(assetId).then(
      (file) => {
        if (!isWanted) return;
        url = createPreviewUrl(file, kind);
        setPreview({ url, hasFailed: false });
      },
      () => isWanted && setPreview(FAILED),
    );
    return () => {
      isWanted = false;
      if (url) URL.revokeObjectURL(url);
    };
  }, [fetchFile, assetId, kind, tries]);

  return { ...preview, fail: () => setPreview(FAILED), retry: () => setTries(tries + 1) };
}
