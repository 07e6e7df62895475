/*
 * Runs crafts for quest actions by handing them to QuonEnvironment. A fixed table maps the kind of
 * an object to the minigame that plays it, its name in analytics and its cover. StartGame() sets
 * the shared event values and enters the minigame; from then on control comes back through
 * callbacks, which send events, save a completed result and tell the caller. eventValues and
 * destroyLast hold the state of one game at a time, so a new start replaces the values that events
 * are sent with.
 */
#include "meta/crafts/QuonManager.h"

#include "app/analytics/Analytics.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "meta/crafts/MinigamesAbRemoteConfig.h"
#include "meta/quests/QuestTaskData.h"
#include "minigames/framework/QuonEnvironment.h"
#include "online/configs/RemoteFeaturesContainer.h"

#include <algorithm>
#include <span>
#include <utility>

namespace Dodi {

namespace {

// Several kinds may share one minigame. A row without a cover, such as those of SCREWS and
// WOOD_TURNING, keeps "QuonLogo".
struct Craft {
    QuonEnumGames kind;             // of the object
    const char *minigame, *id;      // config of the craft, and its name for analytics
    const char* cover = "QuonLogo"; // for the way into the craft
};

std::span<const Craft> AllCrafts() {
    using enum QuonEnumGames;
    // The order has meaning: the first row is the fallback for unknown kinds, and the first row of
    // each minigame is the one that Kinds() returns. The array is static, so the span stays valid
    // after the return.
    static constexpr Craft crafts[] = {{FLORIST, "Bouquet", "florist", "Florist"},
                                       {PENDULUM, "Pendulum", "pendulum", "Pendulum"},
                                       {POTTER, "Pottery", "potter", "Pottery"},
                                       {DIGIT, "Sculpting", "digit", "DigIt"},
                                       {SCREWS, "Repair", "Screws"},
                                       {WOOD_TURNING, "Pottery", "potter"},
                                       {STRING_PULL, "StringPull", "stringpull", "Pendulum"},
                                       {WOOD_BURNING, "Pottery", "potter"},
                                       {GLASSBLOWER, "Pottery", "potter"},
                                       {PAINTBALL, "Pendulum", "pendulum", "Pendulum"}};
    return crafts;
}

/// Returns the entry for bouquets if the kind is unknown.
const Craft& CraftOf(QuonEnumGames kind) {
    const auto found = std::ranges::find(AllCrafts(), kind, &Craft::kind);
    return found == AllCrafts().end() ? AllCrafts().front() : *found;
}

/// Repairs (SCREWS) have their own ending. They have no close button, because leaving would count as the end of the
/// task, but the player can always skip them.
QuonMinigames::MinigameParams ParamsFor(const QuestActionData& action, const QuonManager::Run& run) {
    const bool hasTutorial = action.TutorialEnabled || run.isInCore;
    if (action.MinigameType == QuonEnumGames::SCREWS)
        return {.TutorialEnabled = hasTutorial, .DisableSettingsButton = true, .DisableCloseButton = true};
    // For the other crafts, the player in the core can close but not skip. Elsewhere he can skip
    // but not close, and on a first play of DIGIT he can do neither. The progress bar is hidden
    // together with the skip button.
    const bool forbidsSkipping = run.isInCore || (run.isFirstPlay && action.MinigameType == QuonEnumGames::DIGIT);
    return {.TutorialEnabled = hasTutorial,
            .DisableSkipButton = forbidsSkipping,
            .DisableSettingsButton = true,
            .DisableProgressBar = forbidsSkipping,
            .DisableCloseButton = !run.isInCore,
            .DisableWellDone = run.isInCore,
            .DisableTapToContinue = !run.isInCore};
}

/// Returns the experiment in a craft. Null if there is none, or the player is no newcomer.
std::shared_ptr<const QuonMinigames::AbMinigameConfig> FindExperiment(const std::string& id, bool isNewcomer) {
    const auto* config = MinigamesAbRemoteConfig::Instance();
    if (!config || !isNewcomer) return nullptr;
    const auto found = std::ranges::find(config->Configs, id, &QuonMinigames::AbMinigameConfig::MinigameId);
    // The experiment is copied, so it doesn't depend on how long the remote config lives.
    return found == config->Configs.end() ? nullptr : std::make_shared<QuonMinigames::AbMinigameConfig>(*found);
}

} // namespace

QuonManager::QuonManager(Modules::Sound::SoundManager& sounds, const Analytics& analytics, SettingsManager& settings,
                         std::function<bool()> isCovered)
    : analytics(analytics), environment(new QuonMinigames::QuonEnvironment(
                                {.SendEvent =
                                     [this](const std::string& name, const QuonMinigames::EventData& data) {
                                         // The sound setting is read again for each event, as it
                                         // can change during a game, and stays in eventValues for
                                         // the finish event.
                                         eventValues.Set("sound_enabled", !Engine::App().device.mediaMuted);
                                         // The copy takes the values of this one event, so that
                                         // they don't leak into later ones.
                                         Engine::Json values = eventValues;
                                         for (auto& [key, value] : data) values.Set(key, value);
                                         this->analytics.SendMinigameEvent(name, values);
                                     },
                                 .SoundManager = &sounds,
                                 .Settings = &settings,
                                 .IsCovered = std::move(isCovered)})) {}

QuonManager::~QuonManager() = default;

bool QuonManager::CanPlay(const QuestActionData& action) {
    return action.ActionType == QuestActionData::ActionTypes::Quon;
}

std::string QuonManager::MinigameId(QuonEnumGames kind) { return CraftOf(kind).id; }
std::string QuonManager::MinigameName(QuonEnumGames kind) { return CraftOf(kind).minigame; }
std::string QuonManager::CoverOf(QuonEnumGames kind) {
    const Craft& craft = CraftOf(kind);
    // CraftOf() falls back to bouquets, so the kinds are compared: an unknown kind gets the
    // default cover and not "Florist".
    return craft.kind == kind ? craft.cover : Craft().cover;
}

std::vector<QuonEnumGames> QuonManager::Kinds() {
    std::vector<QuonEnumGames> kinds;
    // A kind is kept only if its row is the first with that minigame. POTTER stands for "Pottery",
    // so WOOD_TURNING, WOOD_BURNING and GLASSBLOWER are left out, as is PAINTBALL after PENDULUM.
    for (const Craft& craft : AllCrafts())
        if (std::ranges::find(AllCrafts(), MinigameName(craft.kind), &Craft::minigame)->kind == craft.kind)
            kinds.push_back(craft.kind);
    return kinds;
}

void QuonManager::Preload(const QuestActionData& action) {
    environment->PreloadMinigameResources(CraftOf(action.MinigameType).minigame, action.EnvironmentId);
}

void QuonManager::UnloadPreloaded(const QuestActionData& action) {
    environment->UnloadMinigameConfig(CraftOf(action.MinigameType).minigame);
}

void QuonManager::StartGame(const QuestActionData& action, Engine::Json sharedValues, Run run) {
    // An unknown kind is only logged; the bouquet minigame then starts in its place.
    if (CraftOf(action.MinigameType).kind != action.MinigameType)
        Engine::Log::Error("Fail to get mapping on: " + std::string(Base::NameOf(action.MinigameType)));
    SavedCrafts::Begin(action.MinigameType);
    // Must be set before EnterMinigame(), whose callbacks send these values.
    eventValues = std::move(sharedValues);
    // Texture, key and callback are copied into the closure, because action and run needn't exist
    // any more when the game closes.
    const auto onClosed = [this, texture = action.TextureName, key = action.DataResultKey,
                           isRepair = action.MinigameType == QuonEnumGames::SCREWS,
                           onGameClosed = run.onGameClosed](const QuonMinigames::MinigameResult& result) {
        const bool isCompleted = result.ResultType == QuonMinigames::TypeOfMinigameResult::Completed;
        // Kept before onGameClosed() is called, so that the caller can already use
        // DestroyLastMinigame() there.
        destroyLast = result.DestroyAction;
        eventValues.Set("minigame_result", isCompleted ? "completed" : "aborted");
        analytics.SendMinigameEvent("minigame_finish", eventValues);
        if (isRepair && !isCompleted) analytics.SendMinigameEvent("minigame_escape", eventValues);
        // The result is saved before the caller is told, so its pictures can be asked for in
        // onGameClosed(). An aborted game saves nothing.
        if (isCompleted) savedCrafts.SaveResult(texture, key, result);
        onGameClosed(isCompleted);
    };
    environment->EnterMinigame({.minigameId = CraftOf(action.MinigameType).minigame,
                                .environmentId = action.EnvironmentId,
                                .params = ParamsFor(action, run),
                                .abConfig = FindExperiment(CraftOf(action.MinigameType).id, run.isNewcomer),
                                .onConfig = [this] { analytics.SendMinigameEvent("minigame_start", eventValues); },
                                .onLoaded = run.onGameLoaded,
                                .onWantsToClose = run.onWantsToClose,
                                .onClosed = onClosed});
}

void QuonManager::DebugRestart() { environment->DebugRestart(); }

bool QuonManager::DestroyLastMinigame() {
    // The action is taken out of the member before it runs, so it runs at most once for each
    // closed game; a second call finds nothing and returns false.
    const auto destroy = std::exchange(destroyLast, {});
    if (destroy) destroy();
    return destroy != nullptr;
}

void QuonManager::GetSlotResources(const std::string& textureName, int count, const std::string& dataKey,
                                   const RoomHost::OnCraftResults& onLoaded) {
    // The callback runs before this method returns, so the caller must be ready for it when
    // asking.
    onLoaded(savedCrafts.LoadPictures(textureName, count), SavedCrafts::ChoicesOf(dataKey));
}

} // namespace Dodi
