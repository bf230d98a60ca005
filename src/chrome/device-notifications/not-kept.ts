/**
 * Shown when a write to the device's storage fails. Tests repeat this text.
 */
export const NOT_KEPT = "Could not save on this device.";
