import { pageAddress } from "../src/kit/address";

// A story's settings are in its Control Centre.
const rp = new URLSearchParams(location.search).get("id") || null;
location.replace(pageAddress("rp-chat-v2/index", { rp }, "/control"));
