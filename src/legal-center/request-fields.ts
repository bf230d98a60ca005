/*
 * Decides which fields a request form has and what they are called. One ordered list holds the
 * fields, and each field tells through isFor whether it belongs to a kind of request, so fieldsFor
 * is a plain filter that keeps the order. Labels that differ between kinds are looked up by
 * labelOf when the form is drawn. The strings for a kind must match the keys of REQUEST_KINDS,
 * which the compiler does not check.
 */
import type { Translations } from "./language";

export interface RequestField {
  /**
   * Also the key in the form data and, with a prefix, the id of the control, so it must be unique.
   * "evidence" is already taken by the file input in the form.
   */
  name: string;
  /**
   * Everything except "area" and "checkbox" is used directly as the type of an input element.
   */
  control: "text" | "email" | "date" | "area" | "checkbox";
  /** The field's label, or a function if the label depends on the kind of request. */
  label: Translations | ((kind: string) => Translations);
  /**
   * A field is required unless this is set.
   */
  optional?: true;
  isFor: (kind: string) => boolean;
}

const only =
  (...kinds: string[]) =>
  (kind: string) =>
    kinds.includes(kind);
/**
 * Also accepts kinds it has never heard of, so a newly added kind starts with the contact and
 * description fields.
 */
const allBut =
  (...kinds: string[]) =>
  (kind: string) =>
    !kinds.includes(kind);

/**
 * Stands above FIELDS because it is read while that list is being built. For "cancel", the result
 * is contact, purchase and the optional purchased.
 */
const PURCHASES = only("refund", "withdrawal", "billing", "cancel");

/** All fields of the request forms, in order. Each kind of request uses some of them. */
const FIELDS: readonly RequestField[] = [
  { name: "contact", control: "email", label: ["Contact email", "Email de contacto"], isFor: () => true },
  {
    name: "name",
    control: "text",
    label: ["Full name / Rightsholder", "Nome completo / Titular de direitos"],
    isFor: only("withdrawal", "copyright"),
  },
  {
    name: "purchase",
    control: "text",
    label: ["Purchase / Contract reference", "Referência da compra / contrato"],
    isFor: PURCHASES,
  },
  { name: "purchased", control: "date", label: ["Purchase date", "Data da compra"], optional: true, isFor: PURCHASES },
  {
    name: "content",
    control: "text",
    label: ["Content URL or character / scenario identifier", "URL ou identificador da personagem / cenário"],
    isFor: only("copyright", "content"),
  },
  {
    name: "reason",
    control: "text",
    label: ["Report category / affected right", "Categoria da denúncia / direito afetado"],
    isFor: only("copyright", "content"),
  },
  {
    name: "work",
    control: "text",
    label: ["Protected work and ownership or representation", "Obra protegida e titularidade ou representação"],
    isFor: only("copyright"),
  },
  {
    name: "decision",
    control: "text",
    label: ["Moderation / suspension decision reference", "Referência da decisão de moderação / suspensão"],
    isFor: only("appeal"),
  },
  {
    name: "category",
    control: "text",
    label: [
      "Complaint category and service / transaction details",
      "Categoria da reclamação e dados do serviço / transação",
    ],
    isFor: only("complaint"),
  },
  {
    name: "platform",
    control: "text",
    label: [
      "Platform and version: Website, Web/PWA, Direct Android, Play Android or Windows",
      "Plataforma e versão: Website, Web/PWA, Direct Android, Play Android ou Windows",
    ],
    isFor: only("accessibility"),
  },
  {
    name: "screen",
    control: "text",
    label: ["Affected screen / feature", "Ecrã / funcionalidade afetada"],
    isFor: only("accessibility"),
  },
  {
    name: "assistive",
    control: "text",
    label: ["Assistive technology (optional)", "Tecnologia de apoio (opcional)"],
    optional: true,
    isFor: only("accessibility"),
  },
  {
    name: "description",
    control: "area",
    // The map is declared further down. That works because the function reads it when a label is
    // needed, not while FIELDS is being built.
    label: (kind) => DESCRIPTIONS.get(kind) ?? ["Reason and description", "Motivo e descrição"],
    isFor: allBut("export", "recovery", "cancel"),
  },
  {
    name: "confirmation",
    control: "checkbox",
    label: (kind) => CONFIRMATIONS.get(kind) ?? ["", ""],
    // The same map decides whether the box appears and what it says, so a field chosen by
    // fieldsFor does not reach the empty label above. To ask for a confirmation, add an entry to
    // the map.
    isFor: (kind) => CONFIRMATIONS.has(kind),
  },
];

const DESCRIPTIONS = new Map<string, Translations>([
  [
    "withdrawal",
    [
      "Declaration: I withdraw from the identified contract",
      "Declaração: exerço a livre resolução do contrato identificado",
    ],
  ],
  ["accessibility", ["Accessibility barrier and description", "Barreira de acessibilidade e descrição"]],
]);

const CONFIRMATIONS = new Map<string, Translations>([
  [
    "copyright",
    [
      "I believe in good faith that the information is accurate and complete.",
      "Declaro de boa-fé que as informações são corretas e completas.",
    ],
  ],
  ["withdrawal", ["I confirm this withdrawal declaration.", "Confirmo esta declaração de livre resolução."]],
  [
    "deletion",
    [
      "I understand the consequences and explicitly request account deletion.",
      "Compreendo as consequências e solicito expressamente a eliminação da conta.",
    ],
  ],
]);

/**
 * Pass the kind that the field was chosen for, because a label function looks its words up by it.
 */
export const labelOf = ({ label }: RequestField, kind: string): Translations =>
  typeof label === "function" ? label(kind) : label;

export const fieldsFor = (kind: string): RequestField[] => FIELDS.filter(({ isFor }) => isFor(kind));
