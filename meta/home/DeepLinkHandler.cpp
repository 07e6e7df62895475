/*
 * Follows links that start the game or reach it while it runs. OnLinkOpened() stores the target
 * and acts on it at once if home is idle. After a start, the switch from Initializing to Design
 * does it instead. Both ways lead through Start() to Perform(), which calls TryOpen() once or
 * several times and then forgets the target.
 */
#include "meta/home/DeepLinkHandler.h"

#include "app/analytics/Analytics.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/scene/PartOf.h"
#include "engine/ui/Button.h"
#include "meta/MainManager.h"
#include "meta/home/Home.h"
#include "meta/home/LevelStart.h"
#include "meta/match3/LevelKinds.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "meta/screens/EventWidgets.h"
#include "rooms/config/RoomsData.h"
#include "rooms/locations/LocationsScreen.h"
#include "sdk/log/CustomDebug.h"
#include "sdk/utilities/DeepLinkParser.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"

#include <algorithm>

namespace Dodi {

using Engine::App;

DeepLinkHandler::DeepLinkHandler(MainManager& game) : game(game) {
    events += App().OpenedByLink.Subscribe([this](const std::string& link) { OnLinkOpened(link); });
    events +=
        game.states.GameStateChangedFadeOutAfterSwitchingCompleted.Subscribe([this](GameState from, GameState to) {
            // By now a link that started the game has left its target; without one, Start()
            // returns at once.
            if (from == GameState::Initializing && to == GameState::Design) Start(false);
        });
}

void DeepLinkHandler::OnLinkOpened(const std::string& link) {
    const bool isStart = game.states.State() == GameState::None;
    // Replaces an earlier target, even while Perform() is waiting. The loop there reads the member
    // anew at each attempt and so goes on with the latest link.
    target = Modules::General::DeepLinkParser::GetParameterValue(link, "open");
    CustomDebug::Log(Base::Format("----->DEEP LINK {0}: {1}", isStart ? "ON COLD START" : "ACTIVATED", link));
    CustomDebug::Log(std::string("----->DEEP LINK FETCHED ACTION: ") + (target.empty() ? "" : "open"));
    CustomDebug::Log("----->DEEP LINK FETCHED VALUE: " + target);
    if (IsHomeIdle()) Start(true);
}

bool DeepLinkHandler::IsHomeIdle() const {
    return game.states.State() == GameState::Design && game.states.IsNothingHappensInCurrentState(false);
}

void DeepLinkHandler::Start(bool triesOnce) {
    if (target.empty()) return;
    performing.Start([this, triesOnce] { return Perform(triesOnce); });
}

Engine::Routine DeepLinkHandler::Perform(bool triesOnce) {
    constexpr int MaxPerformAttempts = 6;
    CustomDebug::Log("----->DEEP LINK PERFORM open->" + target);
    game.analytics.SendEvent("deep_link_event_activated", Engine::Json::Object({{"link_id", target}}));
    // Waiting also ends if something covers the UI or the player leaves home. The loop below then
    // decides whether the link can still be followed.
    if (!triesOnce) // after the start, the windows that greet the player come first
        co_await Engine::Until(
            [&] { return IsSettledAtHome(game) || game.ui.IsCovered() || game.states.State() != GameState::Design; });
    bool isDone = false;
    // Six attempts with pauses of 0.7 seconds last about 4.2 seconds. In the condition, the order
    // matters: TryOpen() only runs with a target and an idle home, and `triesOnce` comes last, so
    // that one attempt is still made.
    for (int attempt = 0; attempt < MaxPerformAttempts && !isDone; ++attempt) {
        // Gives up if a link without a target has come since, or if the player has turned to something else.
        isDone = target.empty() || !IsHomeIdle() || TryOpen() || triesOnce;
        co_await Engine::Seconds(0.7f);
    }
    // Forgotten after a failure too, so that an old link doesn't open something much later.
    target.clear();
}

/// Presses the button of the event whose config names this link.
bool DeepLinkHandler::TryPressWidget() const {
    // Screen() must not be null here. TryOpen() makes sure of it by calling this only while the
    // room is shown.
    const auto* widgets = game.CurrentHome->Screen()->Object().Get<MetaEventWidgetContainer>();
    auto* widget = widgets ? widgets->FindLinked(target) : nullptr;
    if (!widget) return false;
    const WidgetContext& context = widget->WidgetContext;
    if (context.IsLocked) {
        if (!context.config.LinkOpensLocked) return false;
        // A locked widget gets its signal directly, and only if its config allows that. An active
        // one has its button pressed, as below.
        widget->Clicked.Raise(*widget);
        return true;
    }
    // Returning false lets Perform() try again, in case the widget becomes active in the meantime.
    if (context.state != MetaWidgetState::Active) return false;
    Engine::PartOf<Engine::Button>(widget->Object()).Press();
    return true;
}

bool DeepLinkHandler::TryOpen() const {
    const MetaScreen* screen = game.CurrentHome->Screen();
    // The tabs for "rooms" and ratings can be opened from any tab. The other targets need the room
    // and return false without it, which leads to another attempt unless the link is tried only
    // once.
    const bool isRoomShown = screen && game.ui.Tabs->Served() == screen;
    if (target == "rooms") {
        game.ui.Tabs->ShowTab("LocationsScreen");
        if (auto* locations = game.ui.Tabs->Find<LocationsScreen>("LocationsScreen"))
            locations->ScrollTo(game.meta.Rooms()[BranchType::Main].roomsSequence.front(), false);
    } else if (target == "tournamentsfb" || target == "globaltournament") {
        game.ui.Tabs->ShowTab("RatingScreen");
    } else if (target == "minigames") {
        // rounds of a contest must not be interrupted
        if (!isRoomShown || !game.states.IsNothingHappensInCurrentState(true)) return false;
        game.CurrentHome->ShowQuestsWindow();
    } else if (target == "bankrobbery") {
        const bool isBank = game.levelKinds.Current().type == Puzzle::Match3::LevelType::Bank;
        if (!isRoomShown || !isBank) return false;
        StartLevel(game);
    } else {
        // Features are asked one after the other until one accepts the target. The widgets only
        // get their turn if none does.
        const auto opens = [this](IDeepLinkTarget* feature) { return feature->TryInvokeDeepLink(target); };
        return isRoomShown &&
               (std::ranges::any_of(game.features.GetActiveFeatures<IDeepLinkTarget>(), opens) || TryPressWidget());
    }
    return true;
}

} // namespace Dodi
