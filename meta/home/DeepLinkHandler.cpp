#include "meta/home/DeepLinkHandler.h"

#include "engine/app/Application.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Button.h"
#include "match3/rules/objectives/LevelSettings.h"
#include "meta/MainManager.h"
#include "meta/home/Home.h"
#include "sdk/utilities/DeepLinkParser.h"

#include <map>
#include <string_view>

namespace Dodi {

using Engine::App;

DeepLinkHandler::DeepLinkHandler(MainManager& game) : game(game) {
    const auto start = [this](bool isInstantly) {
        if (target.empty()) return;
        performing.Stop();
        performing = App().scenes.routines.Start([this, isInstantly] { return Perform(isInstantly); });
    };
    events += App().OpenedByLink.Subscribe([this, start](const std::string& link) {
        target = Modules::General::DeepLinkParser::GetParameterValue(link, "open");
        if (IsIdle()) start(true);
    });
    events += game.states.GameStateSwitched.Subscribe([start](GameState from, GameState) {
        if (from == GameState::Initializing) start(false);
    });
}

bool DeepLinkHandler::IsIdle() const {
    return game.states.State() == GameState::Design && !game.CurrentHome->IsRewardsChainShowing() &&
           !game.ui.Windows->Served();
}

Engine::Routine DeepLinkHandler::Perform(bool isInstantly) {
    constexpr int MaxPerformAttempts = 6;
    game.analytics.SendEvent("deep_link_event_activated", Engine::Json::Object({{"link_id", target}}));
    if (!isInstantly)
        co_await Engine::While([this] { return game.CurrentHome && game.CurrentHome->IsRewardsChainShowing(); });
    for (int attempt = 0; attempt < MaxPerformAttempts; ++attempt) {
        const bool isCompleted = !IsIdle() || TryOpen() || isInstantly;
        co_await Engine::Seconds(0.7f);
        if (isCompleted) break;
    }
    target.clear();
}

bool DeepLinkHandler::TryOpen() const {
    static const std::map<std::string_view, const char*> widgets{{"creativepass", "BattlePassWidget"},
                                                                 {"pinata", "PinataWidget"},
                                                                 {"ballonrace", "BalloonRaceWidget"},
                                                                 {"missionbonus", "MissionBonusWidget"},
                                                                 {"cascadeevent", "CascadeControl"},
                                                                 {"goldenticket", "GoldenTicketWidget"},
                                                                 {"cascadeoffer", "OffersWidget"},
                                                                 {"pvp", "PvpMetaWidget"},
                                                                 {"grandcontest", "EndContentWidget"},
                                                                 {"moneybox", "MoneyBoxWidget"},
                                                                 {"merge", "MergeWidget"},
                                                                 {"regatta", "RegattaWidget"},
                                                                 {"quonfolk", "TropicalQuestWidget"},
                                                                 {"cashcup", "CashCupWidget"},
                                                                 {"singleoffer", "SingleOfferWidget"}};
    if (const auto found = widgets.find(target); found != widgets.end()) {
        auto* widget = game.CurrentHome->Screen()->Object().FindDescendant(std::string(found->second) + "(Clone)");
        if (!widget || !widget->IsActive()) return false;
        widget->Get<Engine::Button>()->Press();
    } else if (target == "rooms") {
        game.ui.Tabs->ShowTab("LocationsScreen");
    } else if (target == "tournamentsfb" || target == "globaltournament") {
        game.ui.Tabs->ShowTab("RatingScreen");
    } else if (target == "minigames") {
        game.CurrentHome->ShowQuestsWindow();
    } else if (target == "bankrobbery") {
        const int number = game.progress.GetActiveBranchLevelNumber();
        const auto next = game.levels.Preview(game.match3.GetLevelUid(number));
        const auto* settings = Puzzle::Match3::FindLevelSettings(next->Board());
        if (!settings || settings->Type() != Puzzle::Match3::LevelType::Bank) return false;
        game.CurrentHome->StartLevel();
    }
    return true;
}

} // namespace Dodi
