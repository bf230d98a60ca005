/**
 * The names on `window` that the site's host may use, each listed under a page that has it. They must stay, even if the
 * app itself doesn't use them. What each name offers is typed beside its publisher. A journey checks that all of them
 * exist.
 *
 * Two more appear later: `RerozoraEditMode` once a member has chosen an editing mode, and `handleRerozoraOAuthCallback`
 * inside the Android app. A host may provide `RerozoraFrontendConfig`, `RerozoraNativePush`, `RerozoraSocialPreview`
 * and `RerozoraSocialViews` before the page's components run.
 */
export const PROMISED_NAMES = {
  // These are on nearly every page.
  "create.html": [
    "RerozoraFrontendConfig",
    "RerozoraContentReporting",
    "RerozoraInfrastructureCore",
    "RerozoraInfrastructure",
    "RerozoraFounderSections",
    "RerozoraConsent",
    "RerozoraConnection",
    "RerozoraCharacterAutofillTransport",
    "RerozoraCrashReporting",
    "RerozoraProgress",
    "mountRerozoraNavigation",
    "applyRerozoraPreferences",
    "RerozoraIcons",
    "RerozoraBackend",
    "RerozoraWebHost",
    "RerozoraCloudSync",
  ],
  "home.html": [
    "RerozoraDiscovery",
    "RerozoraDiscoveryState",
    "RerozoraDiscoveryRefresh",
    "RerozoraLiveLibrary",
    "RerozoraMobileContent",
    "RerozoraFounderAccess",
  ],
  "library.html": ["RerozoraSocialHost"],
  "global-search.html": ["RerozoraSocialHost"],
  "social.html": [
    "RerozoraSocial",
    "RerozoraSocialHost",
    "RerozoraSocialContracts",
    "RerozoraSocialSafety",
    "RerozoraSocialData",
    "RerozoraSocialPush",
    "RerozoraSocialUI",
    "RerozoraSocialComponents",
    "RerozoraSocialViews",
    "RerozoraProfileShare",
    "RerozoraMessaging",
  ],
  "favorites-page.html": ["favoriteRead", "favoriteItems"],
  "submissions.html": ["RerozoraSubmissionView", "renderRerozoraSubmissions"],
  "settings.html": ["addRerozoraImagePickers"],
  "notifications.html": ["RerozoraConnectedUI"],
  "account-safety.html": ["RerozoraSafetyUI"],
  "auth.html": ["RerozoraLegalDocuments"],
  "legal-center/index.html": ["RerozoraLegalContent"],
  // `RerozoraHelpContent` is there only if the help centre was built.
  "support.html": ["RerozoraHelpCenter", "RerozoraHelpContent"],

  "persona-create.html": [
    "RerozoraPersonaSelection",
    "RerozoraPersonaSimpleBasic",
    "RerozoraPersonaSimpleAppearance",
    "RerozoraPersonaSimplePersonality",
    "RerozoraPersonaAdvancedIdentity",
    "RerozoraPersonaAdvancedAppearance",
    "RerozoraPersonaAdvancedPersonality",
    "RerozoraPersonaAdvancedLife",
    "RerozoraPersonaAdvancedRPSkills",
    "RerozoraPersonaAdvancedLore",
    "RerozoraPersonaAdvancedProgress",
    "mountCreatorPicture",
    "assembleRerozoraCreation",
  ],
  "creators/character/simple.html": ["RerozoraCharacterPreview"],
  "creators/character/identity.html": [
    "RerozoraAdvancedCharacterPreview",
    "RerozoraStageResearchStep",
    "RerozoraStageResearchDebug",
  ],
  "creators/character/appearance.html": ["RerozoraAdvancedCharacterAppearance"],
  "creators/character/index.html": ["RerozoraAdvancedCharacterPersonality"],
  "creators/character/life.html": ["RerozoraAdvancedCharacterLife"],
  "creators/character/rp-skills.html": ["RerozoraAdvancedCharacterRPSkills"],
  "creators/character/lore.html": ["RerozoraAdvancedCharacterLore"],
  "creators/character/review.html": ["RerozoraCharacterReview"],
  "creators/scenario/simple.html": ["RerozoraScenarioSimple", "RerozoraScenarioCharacterRefs"],
  "creators/scenario/identity.html": ["RerozoraScenarioAdvanced"],
  "creators/scenario/cast.html": ["RerozoraScenarioAdvancedStep2"],
  "creators/scenario/world.html": ["RerozoraScenarioAdvancedStep3"],
  "creators/scenario/timeline.html": ["RerozoraScenarioAdvancedStep4"],
  "creators/scenario/scene.html": ["RerozoraScenarioAdvancedStep5"],
  "creators/scenario/review.html": ["RerozoraScenarioAdvancedStep6", "buildScenarioPreStorySeed"],

  "rp-chat-v2/index.html": [
    "rerozoraExitRP",
    "RerozoraTextingGate",
    "RerozoraInternalAccess",
    "RerozoraRPPhone",
    "setupRerozoraRPPhone",
    "RerozoraBetaUI",
    "RerozoraUnifiedAutofillV2",
    "RerozoraModelCatalog",
  ],
  // A story's modules are published when they are opened.
  "rp-chat-v2/index.html#/bible/0": ["RerozoraWorldBible"],
  "rp-chat-v2/index.html#/memories": ["RerozoraMemories"],
  "rp-chat-v2/index.html#/knowledge": ["RerozoraKnowledge"],
  "rp-chat-v2/index.html#/activity": ["RerozoraVeskActivity"],
  "rp-chat-v2/index.html#/imports": ["RerozoraImportedHistory"],
  "rp-chat-v2/index.html#/cast": ["RerozoraCast"],
  "rp-chat-v2/index.html#/relationships": ["RerozoraRelationships"],
  "rp-chat-v2/index.html#/flow": ["RerozoraSceneFlow"],
  "rp-chat-v2/index.html#/scenes": ["RerozoraSceneManager"],
  "rp-chat-v2/preview.html": ["RerozoraModelCatalog"],
} as const;

export type PromisedName = (typeof PROMISED_NAMES)[keyof typeof PROMISED_NAMES][number];
