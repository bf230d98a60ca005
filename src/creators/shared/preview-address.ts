/** The passing address under which a chosen file is shown; at most one lives at a time. */
export interface PreviewAddress {
  show(file: Blob): string;
  release(): void;
}

export function previewAddress(life: AbortSignal): PreviewAddress {
  let address = "";
  const release = () => {
    if (address) URL.revokeObjectURL(address);
    address = "";
  };
  life.addEventListener("abort", release, { once: true });
  return {
    show(file) {
      release();
      address = URL.createObjectURL(file);
      return address;
    },
    release,
  };
}
