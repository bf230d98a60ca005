/**
 * What the site's host may use by name, by a page on which it stands. These names stay, also where nothing in here asks
 * for them; what each of them offers is typed beside its publisher. A journey looks for every one of them.
 *
 * Two more come later: `RerozoraEditMode` once a member has chosen one, and `handleRerozoraOAuthCallback` inside the
 * Android app. A host may bring `RerozoraFrontendConfig`, `RerozoraNativePush`, `RerozoraSocialPreview` and
 * `RerozoraSocialViews` before the page's components run.
 */
export const PROMISED_NAMES = {
  // These stand on nearly every page.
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
  // The second only where the help centre is built.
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
  // The story's modules come once they are opened.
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
