import { toLegalCentre } from "../src/legal-center/forwarding";

toLegalCentre();
