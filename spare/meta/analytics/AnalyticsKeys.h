/*
 * Keeps the text of analytics names in one place as compile-time constants, grouped by namespace
 * according to their role. A sender combines a constant from EventNames with pairs keyed by
 * Parameters, as AnalyticsInitializer does for GameStart. Only the text on the right goes out with
 * an event, so a constant can be renamed together with its uses, while a change of its text
 * changes what is reported. Several groups reuse the same constant names or the same text, so keep
 * the namespace in front when using them.
 */
#pragma once

// Names of analytics events, of their values and of user properties, for builds that report more than the game does.

namespace Dodi::AnalyticsKeys {

namespace EventNames {
// The constant and its text often differ, so search for the text when tracing a reported event:
// CompetEventWidgetShow is sent as "competition_icon_show", and the SeasonPass names start with
// "sp_". LevelFinish and AdjustLevelFinished are two separate events, "level_finish" and
// "level_finished". LevelPrefix ends in an underscore and is a beginning to which more text is
// joined. Each name in the list needs its own asterisk; without it the constant would be a single
// char, and the string would not compile.
inline constexpr const char
    *Purchase = "purchase",
    *FailedPurchase = "failed_purchase", *FailedPurchaseValidate = "failed_purchase_validate",
    *FailedPurchaseInit = "failed_purchase_init", *CurrencySpendSoft = "currency_spend_soft",
    *QuestStart = "quest_start", *QuestAttempt = "quest_attempt", *LevelStart = "level_start",
    *LevelFinish = "level_finish", *AdjustLevelFinished = "level_finished", *TutorialFinished = "tutorial_finished",
    *TapM3Button = "tap_m3_button", *M3TutorStart = "m3_tutor_start", *M3TutorFinish = "m3_tutor_finish",
    *LevelBoostTutorialStart = "level_boost_tutorial_start", *LevelBoostTutorialFinish = "level_boost_tutorial_finish",
    *GoalProgressChanged = "goal_progress_changed", *GameStart = "game_start", *InitProgression = "init_progression",
    *GameExit = "game_exit", *ProgressSync = "progress_sync", *ForceCloudUpdate = "force_cloud_update",
    *GameStartFunnel = "game_start_funnel", *InteriorChoose = "interior_choose",
    *RoomPartComplete = "room_part_complete", *InteriorChooseFinal = "interior_choose_final", *Dialogue = "dialogue",
    *BankMoreOffersClicked = "more_offers_clicked", *BankOpen = "bank_open",
    *LocationDownloadStart = "location_download_start", *LocationDownloadFinish = "location_download_finish",
    *ChangeScreen = "change_screen", *LevelPrefix = "level_", *SaveConflictPopupShow = "save_conflict_popup_showed",
    *SaveConflictPopupHide = "save_conflict_popup_hide",
    *SaveConflictPopupServerClick = "save_conflict_popup_server_click",
    *SaveConflictPopupCloseClick = "save_conflict_popup_close_click",
    *SaveConflictPopupDeviceClick = "save_conflict_popup_device_click",
    *TitleScreenStartButtonClick = "title_screen_start_button_click",
    *TitleScreenTweensStop = "title_screen_tweens_stop", *JournalOpen = "journal_open", *RoomStart = "room_start",
    *TimelapseSeen = "timelapse_seen", *JournalPreviewTap = "journal_preview_tap", *SeasonFinish = "season_finish",
    *SpecialOfferIconShow = "special_offer_icon_show", *SpecialOfferIconClick = "special_offer_icon_click",
    *SpecialOfferPopUpShow = "special_offer_pop_up_show", *SpecialOfferClickBuy = "special_offer_click_buy",
    *LossesRowInteraction = "losses_row_interaction", *RateUsPopupShow = "rate_us_popup_show",
    *RateUsPopupClick = "rate_us_popup_click", *FirstSession = "first_session", *AbTestJoin = "ab_test_join",
    *AbTestExit = "ab_test_exit", *MoneyBoxOpen = "money_box_open", *SafeSuperGameEnd = "safe_super_game_end",
    *SafePopUpShow = "safe_pop_up_show", *SafeClickBuy = "safe_click_buy", *GameValuesChange = "game_values_change",
    *CompetEventWidgetShow = "competition_icon_show", *CompetEventWidgetClick = "competition_icon_click",
    *CompetEventQualificationStart = "competition_qualification_start",
    *CompetEventQualificationComplete = "competition_qualification_complete",
    *CompetEventFinished = "competition_finished", *WorldTournamentWidgetShow = "world_tournament_icon_show",
    *WorldTournamentWidgetClick = "world_tournament_icon_click", *WorldTournamentFinished = "world_tournament_finished",
    *SocialConnect = "social_connect", *SocialDisconnect = "social_disconnect",
    *SocialProgressImport = "social_progress_import", *SocialProgressExport = "social_progress_export",
    *WinstreakStart = "winstreak_start", *WinstreakEnd = "winstreak_end", *SeasonPassStart = "sp_start",
    *SeasonPassEnd = "sp_end", *SeasonPassPopupShow = "sp_popup_show",
    *SeasonPassTutorialStepComplete = "sp_tutorial_step_complete", *SeasonPassActionStart = "sp_action_start",
    *SeasonPassActionStop = "sp_action_stop", *SeasonPassBonusClickGet = "sp_bonus_click_get",
    *SeasonPassStepUnlock = "sp_step_unlock", *SeasonPassGoldenTicketBuy = "sp_golden_ticket_buy",
    *SeasonPassBoostersGenerated = "sp_boosters_generated", *SeasonPassBoostersCatched = "sp_boosters_catched",
    *EventLocationPopupShowKey = "event_location_popup_show", *EventLocationIconShowKey = "event_location_icon_show",
    *EventLocationTutorStepCompleteKey = "event_location_tutor_step_complete",
    *EventLocationPromotionStartKey = "event_location_action_start",
    *EventLocationPromotionStopKey = "event_location_action_stop",
    *EventLocationExcessGiftKey = "event_location_excess_gift",
    *SaveFileValidationFailed = "save_file_validation_failed",
    *NotificationCustomPopupShow = "notifications_custom_popup_show",
    *NotificationSystemPopupShow = "notifications_system_popup_show", *NotificationSend = "notifications_send",
    *NotificationConversion = "notifications_conversion", *UserNameEnteringPopupShowKey = "name_popup_show",
    *NewNarrativeEventKey = "new_narrative_event", *QuonIconClick = "quon_icon_click", *QuonStart = "quon_start",
    *BoardWatchdog = "board_watchdog", *WinStreakLoose = "winstreak_loose", *WinStreakWin = "winstreak_win",
    *OfferDisplayed = "offer_displayed";
} // namespace EventNames

namespace Parameters {
// Some keys have two constants: HardSpend and HardCurrencySpend are both "hard_spend", and
// AbTestName and AbAfTestName are both "af_param_test". Using both of a pair in one event would
// give the same key twice. QuestStart and QuestAttempt also exist in EventNames, so opening both
// namespaces with using directives makes the bare names ambiguous. Look up the text rather than
// deriving it from the constant: RoomId is "location_id", LevelNumber is "lvl_nm" and
// LevelDifficulty is "hard".
inline constexpr const char
    *Reason = "reason",
    *ProductId = "product_id", *PurchaseType = "purchase_type", *UserPayingType = "user_paying_type",
    *CurrencyGetHardCount = "currency_get_hard_count", *BoostersGetX = "boosters_get_x", *Sandbox = "sandbox",
    *PrePurchaseError = "pre_purchase_error", *PostPurchaseError = "post_purchase_error",
    *ProductHardSpendID = "product_hard_spend_id", *ProductHardSpendAmount = "product_hard_spend_amount",
    *ProductSoftSpendID = "product_soft_spend_id", *ProductSoftSpendAmount = "product_soft_spend_amount",
    *QuestID = "quest_id", *QuestStart = "quest_start", *QuestAttempt = "quest_attempt", *Cost = "cost",
    *SoundEnabled = "sound_enabled", *AttemptID = "attempt_id", *LevelNumber = "lvl_nm", *LevelSeed = "seed_nm",
    *TurnsAtStart = "turns_at_start", *TurnsLeft = "turns_left", *BoostersAtStart = "boosters_at_start",
    *InLevelBoosters = "in_lvl_boosters", *LevelResult = "lvl_result", *HardSpend = "hard_spend",
    *ReshuffleCount = "reshuffle_count", *TurnsPurchased = "turns_purchased", *ReasonExit = "reason_exit",
    *BoostersUsed = "boosters_used", *SoftCurrencyGet = "soft_currency_get", *HardCurrencyGet = "hard_currency_get",
    *HardCurrencySpend = "hard_spend", *LevelTarget = "lvl_target", *PackId = "pack_id", *LevelVersion = "lvl_version",
    *LevelUid = "lvl_uid", *EventMultiplierFactor = "factor_active", *BonusMovesOffered = "bonus_moves_offered",
    *BonusMovesPurchased = "bonus_moves_purchased", *SessionLength = "session_length", *IsPaused = "is_paused",
    *RoomId = "location_id", *SeasonId = "season_id", *PointId = "point_id", *SelectedId = "selected_id",
    *IsBought = "is_bought", *RoomStage = "room_stage", *LocationIndex = "location_index", *DialogueID = "dialogue_id",
    *DialogueSkip = "dialogue_skip", *DialogueTap = "dialogue_tap", *ManifestVersion = "manifest_version",
    *ProjectVersion = "project_version", *Status = "status", *SizeBytes = "size_bytes", *TimeMilliseconds = "time_ms",
    *FromScreen = "from_screen", *ToScreen = "to_screen", *OfferSlotNumber = "offer_slot_number",
    *UnfoldType = "unfold_type", *Action = "action", *ShowCount = "show_count", *UserPseudoId = "user_pseudo_id",
    *UID = "UID", *DID = "DID", *AbTest = "ab_test", *AbTestName = "af_param_test", *AbTestGroupName = "af_param_group",
    *AbParamHardcoded = "af_param_hc", *AbAfTestName = "af_param_test", *AbAfTestGroupName = "af_param_group",
    *AbAfParamHardcoded = "af_param_hc", *MoneyCurrentAmount = "money_current_amount",
    *MoneyDepositAmount = "money_deposit_amount", *BoxFreeOpen = "box_free_open", *OpenByUser = "open_by_user",
    *FreeValuesReceive = "free_values_receive", *FreeValuesSpend = "free_values_spend",
    *PaidValuesReceive = "paid_values_receive", *PaidValuesSpend = "paid_values_spend",
    *GameValuesEvent = "game_values_event", *LevelDifficulty = "hard", *First = "first", *SocialType = "social_type",
    *LastOffer = "last", *CompetEventId = "competition_id", *CompetTableId = "table_id", *Cheater = "cheater",
    *CompetEventBasketId = "segment", *CompetEventReward = "reward", *CompetEventPlace = "place",
    *CompetEventScore = "points", *CompetEventLvlsCompleted = "lvls_completed", *BankFullVersion = "bank_full_version",
    *Sticker = "sticker", *Position = "position", *Name = "name", *HardBalance = "hard_balance",
    *SoftBalance = "soft_balance", *TicketBalance = "ticket_balance", *HardBalanceDevice = "hard_balance_device",
    *Packs = "packs", *Lives = "lives", *GiftValues = "gift_values", *ChangeScreenIsStart = "is_start",
    *Winstreak = "winstreak", *WinstreakBonusRank = "ws_bonus_rank", *WinstreakType = "ws_type",
    *WinstreakBoosters = "ws_boosters", *WinstreakReset = "ws_reset", *WinstreakId = "winstreak_id",
    *WinstreakStartDate = "start_date", *SegmentName = "segment_name", *SegmentOfferName = "segment_offer_name",
    *League = "league", *NewLeague = "new_league", *IsEventLocation = "event_location",
    *EventLocationNum = "event_location_num", *EventLocationId = "event_location_id", *Step = "step",
    *Multiplier = "multiplier", *EventCurrencyGet = "event_currency_get", *ValidationDataType = "data_type",
    *InternetConnection = "internet_connection", *QuonId = "quon_id", *WinStreakStep = "streak_step", *Stage = "stage",
    *SpecialEventName = "special_event_name", *OfferType = "offer_type", *HardValue = "hard_value",
    *ScreenId = "screen_id";
} // namespace Parameters

namespace Parameters::GoalProgressEventParams {
// These keys carry the prefix "goal_progress_", which keeps general words such as "type" and
// "goals" apart from other parameters. The second one mixes underscores with capitals; keep that
// exact spelling, since a key in other letters is a different key.
inline constexpr const char *GoalProgressType = "goal_progress_type",
                            *UseSimplifyFactor = "goal_progress_useSimplifyFactor", *Goals = "goal_progress_goals";
} // namespace Parameters::GoalProgressEventParams

namespace LevelFinishReason {
// Nothing in the types ties these strings to a parameter. They are plain pointers to characters
// like the keys, so the compiler also accepts them in the place of a key or an event name, and the
// caller has to pair them correctly.
inline constexpr const char *Game = "game", *Menu = "menu", *Pause = "pause";
} // namespace LevelFinishReason

namespace TutorialStep {
// Separate from SeasonPassTutorialStep, with which it shares no text. A step taken from the wrong
// group still compiles and is reported as an unknown step.
inline constexpr const char *Widget = "widget", *Currency = "currency", *FirstAction = "first_action";
} // namespace TutorialStep

namespace UserProperties {
// RoomId, PointId, Cheater, SoftBalance, HardBalance and Lives have the same text here as in
// Parameters, but AbTestName does not: it is "ab_test_name" here and "af_param_test" there. Taking
// it from the wrong namespace compiles and reports under another name. Of the three constants that
// begin with AF, only AFAd keeps that prefix in its text; the others are plain "campaign" and
// "media_source".
inline constexpr const char *Payer = "payer", *AppInstallReferrer = "app_install_referrer",
                            *Segmentation = "segmentation", *SegmentationOffer = "segmentation_offer",
                            *RoomId = "location_id", *PointId = "point_id", *Cheater = "cheater",
                            *SoftBalance = "soft_balance", *HardBalance = "hard_balance", *Lives = "lives",
                            *NarrativeVersion = "narrative_version", *Server = "server", *AFCampaign = "campaign",
                            *AFMediaSource = "media_source", *AFAd = "af_ad", *InternalUserId = "internal_user_id",
                            *AppVersionCurrent = "app_version_current", *AbTestName = "ab_test_name",
                            *AbGroupName = "ab_group_name";
} // namespace UserProperties

namespace GameStartFunnelSteps {
// Each text is its constant's name in lower case with underscores, so a new step should follow the
// same pattern. The steps hold no number, and their order in this list has no effect on a report.
// Finding a game, syncing it and resolving a conflict each have a start and an end, whereas
// ServerSaveStart has no matching end here. A step that is added with a start therefore needs its
// own end if its length is to be measured.
inline constexpr const char *LanguageManagerShowNoNetworkPopup = "language_manager_show_no_network_popup",
                            *LanguageManagerDownloadFontFailed = "language_manager_download_font_failed",
                            *LanguageManagerInitializerStart = "language_manager_initializer_start",
                            *LanguageManagerInitializerInitialized = "language_manager_initializer_initialized",
                            *ServerSaveStart = "server_save_start",
                            *ServerSaveFindingGameStart = "server_save_finding_game_start",
                            *ServerSaveFindingGameEnd = "server_save_finding_game_end",
                            *ServerSaveSyncGameStart = "server_save_sync_game_start",
                            *ServerSaveSyncGameEnd = "server_save_sync_game_end",
                            *ServerSaveResolveConflictStart = "server_save_resolve_conflict_start",
                            *ServerSaveResolveConflictEnd = "server_save_resolve_conflict_end",
                            *GoToForceUpdateState = "go_to_force_update_state",
                            *TitleScreenSaveProgressButtonClick = "title_screen_save_progress_button_click";
} // namespace GameStartFunnelSteps

namespace SeasonPassTutorialStep {
// Start is plain "start", unlike the event EventNames::SeasonPassStart, which is "sp_start". A tap
// and a long tap on the bubble are distinct steps, so one does not stand for the other in a
// report.
inline constexpr const char *Start = "start", *MainPopup = "main_popup", *GrandChest = "grand_chest",
                            *PetBubbleTap = "pet_bubble_tap", *PetBubbleLongTap = "pet_bubble_long_tap";
} // namespace SeasonPassTutorialStep

namespace SeasonPassPopups {
// Texts here are short and unique only within the group. Purchase has the same text as
// EventNames::Purchase, and Main is "main" while the tutorial step MainPopup is "main_popup". In a
// report such a value can be understood only together with its event and its key.
inline constexpr const char *Main = "main", *BuyTicket = "buy_ticket", *SeasonEnd = "season_end",
                            *GivePrize = "give_prize", *HowDoesItWorks = "how_does_it_works",
                            *HowToGetPoints = "how_to_get_points", *Purchase = "purchase", *Reminder = "reminder",
                            *Welcome = "welcome", *X2 = "x2";
} // namespace SeasonPassPopups

namespace WorldTournament {
// Segment has the same text as Parameters::CompetEventBasketId, so both write to the key "segment"
// if they are used as keys. The id has its own text, "tournament_id", and does not share
// "competition_id" with CompetEventId.
inline constexpr const char *TournamentId = "tournament_id", *Segment = "segment", *ContentGroup = "content_group";
} // namespace WorldTournament

namespace ProgressSync {
// The name of this namespace is also that of the constant EventNames::ProgressSync, the event
// "progress_sync". Write the event with EventNames in front: after a using directive for
// AnalyticsKeys alone, the bare name means this namespace. Server has the same text as
// UserProperties::Server.
inline constexpr const char *Server = "server", *Reinstall = "reinstall";
} // namespace ProgressSync

} // namespace Dodi::AnalyticsKeys
