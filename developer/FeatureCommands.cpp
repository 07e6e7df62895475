/*
 * Gathers the commands a developer can give to one feature, and describes that feature in short
 * texts. What a feature can do is found by casting it to optional interfaces, so one that lacks
 * them gets fewer commands instead of an error. The commands refer to the game and the feature
 * without owning them, so both must outlive the list. After a start or an end, the feature's own
 * hooks for coming home are called directly.
 */
#include "developer/FeatureCommands.h"

#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "base/Text.h"
#include "meta/MainManager.h"
#include "meta/home/Home.h"
#include "ui/states/GameStateManager.h"

namespace Dodi {

/// Lets the feature show what the player would see when coming home.
static void ShowAtHome(MainManager& game, FeatureController& feature) {
    // A feature that is off, for instance because its activation came to nothing, shows nothing.
    if (!feature.Activated()) return;
    if (auto* handler = dynamic_cast<IEnterMetaHandler*>(&feature)) handler->EnterMeta(GameState::Design);
    // The first hook runs wherever the player is; the other two need him settled at home.
    if (!IsSettledAtHome(game)) return;
    if (auto* handler = dynamic_cast<IEnterMetaShowChainHandler*>(&feature)) handler->Show(GameState::Design, {});
    if (auto* handler = dynamic_cast<IEnterMetaPostShowChainHandler*>(&feature))
        handler->PostStart(GameState::Design, {});
}

std::vector<DeveloperCommand> CommandsOf(MainManager& game, FeatureController& feature) {
    std::vector<DeveloperCommand> commands{{"Start", [&] {
                                                feature.ForceStart();
                                                // Showing waits for the completion, since
                                                // ShowAtHome() does nothing before the feature is
                                                // activated.
                                                feature.TryActivate(
                                                    Engine::Completion<>([&] { ShowAtHome(game, feature); }));
                                            }}};
    if (auto* event = dynamic_cast<IDeveloperEvent*>(&feature)) {
        // `points` and `event` are copied into the command, because both locals are gone when it
        // runs.
        for (const int points : {1, 10})
            commands.push_back({Base::Format("+{0}", points), [&feature, event, points] {
                                    event->AddScore_ByCheats(points);
                                    if (auto* player = dynamic_cast<IEndLevelAnimationPlayer*>(&feature))
                                        player->PlayEndLevelAnimation({});
                                }});
        commands.push_back({"End", [&, event] {
                                feature.SetCheatActivated(false); // else the next event would start at once
                                event->CompleteEvent_ByCheats();
                                ShowAtHome(game, feature);
                            }});
    }
    commands.push_back({"Switch off", [&] {
                            feature.SetCheatActivated(false);
                            feature.TryDeactivate({}, true);
                        }});
    for (auto& command : feature.DeveloperCommands()) commands.push_back(std::move(command));
    return commands;
}

std::string ShortNameOf(const FeatureController& feature) {
    std::string name = feature.FeatureName();
    // Each ending is cut at most once and in this order: "RegattaEventController" becomes
    // "RegattaEvent", then "Regatta", but "RegattaFeatureEventController" keeps "Feature".
    for (const std::string_view suffix : {"Controller", "Feature", "Event"})
        if (name.ends_with(suffix)) name.resize(name.size() - suffix.size());
    return name;
}

std::string StateOf(const FeatureController& feature) {
    if (!feature.IsEnabled()) return "Not in the config";
    // A feature that is already active skips this text, even if it may not run by its level.
    if (!feature.MayRun() && !feature.Activated()) return Base::Format("From level {0} on", feature.FirstLevel());
    if (!feature.Activated()) return "Off";
    const auto* event = dynamic_cast<const IDeveloperEvent*>(&feature);
    if (!event) return "On";
    const auto progress = event->GetProgress();
    return Base::Format("{0}, {1} points", progress.IsRunning ? "Runs" : "Rests", progress.Points);
}

} // namespace Dodi
