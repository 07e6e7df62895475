/*
 * Leads from one room to another by preparing the target, telling the active features and then
 * switching to the Design state. The moves share one routine, so a request made while another runs
 * is ignored. A real move changes the current room, whereas a preview hands its room to the new
 * state and leaves the current one as it is.
 */
#include "meta/home/RoomNavigation.h"

#include "app/analytics/Analytics.h"
#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "app/shop/Advertisement.h"
#include "engine/app/Log.h"
#include "meta/MainManager.h"
#include "meta/home/PrepareRoom.h"
#include "meta/home/StateSwitchers.h"
#include "meta/quests/MetagameManager.h"
#include "rooms/locations/LocationsScreen.h"
#include "ui/frames/UiManager.h"
#include "ui/shop/Interstitials.h"
#include "ui/states/GameStateManager.h"

namespace Dodi {

// Takes the current room as the one being left, so a move must call it before ChangeCurrentRoom;
// afterwards both rooms would be the same.
static void NotifyRoomChange(const MainManager& game, RoomType to, bool isPreview) {
    game.features.ForeachActiveFeatures<IRoomChangeHandler>(
        [&](auto& feature) { feature.RoomChanged(game.meta.CurrentRoomType(), to, isPreview); });
}

void RoomNavigation::OpenNext() {
    if (IsLeaving()) return;
    leaving.Start([this]() -> Engine::Routine {
        co_await Engine::NextFrame(); // the last step destroys this object, so the caller has to return first
        co_await ShowInterstitial(game, InterstitialPlacements::AfterRoomComplete);
        if (game.meta.CurrentRoomIndex() == 0)
            game.analytics.SendEvent("Tutorial_RoomOneFinsh_step_2", Engine::Json::Object());
        const RoomType next = game.meta.GetNextRoomType();
        if (next == RoomType::None) co_return Engine::Log::Error("Next Level not found");
        // A result without a value counts as a failure: the player stays in this room, and the
        // routine ends.
        if ((co_await PrepareRoom(game, next)).value_or(false)) MoveTo(next);
    });
}

void RoomNavigation::ForceLoad(RoomType room) {
    if (IsLeaving()) return;
    leaving.Start([this, room]() -> Engine::Routine {
        co_await Engine::NextFrame();
        if ((co_await PrepareRoom(game, room)).value_or(false)) MoveTo(room);
    });
}

void RoomNavigation::MoveTo(RoomType room) const {
    NotifyRoomChange(game, room, false);
    game.meta.ChangeCurrentRoom(room);
    game.states.SwitchToState(GameState::Design);
}

void RoomNavigation::Preview(RoomType room) {
    if (IsLeaving() || game.states.IsStateSwitching()) return;
    leaving.Start([this, room]() -> Engine::Routine {
        // Captures the game and the room but not `this`, so SwitchToState can call it even after
        // this object is gone.
        const auto markLoading = [&game = game, room](bool isLoading) {
            if (auto* locations = game.ui.Tabs->Find<LocationsScreen>("LocationsScreen"))
                locations->NotifyLoadingActive(room, isLoading);
        };
        markLoading(true);
        if (!(co_await PrepareRoom(game, room)).value_or(false)) co_return markLoading(false);
        NotifyRoomChange(game, room, true);
        game.states.SwitchToState(GameState::Design, std::make_shared<DesignStatePayload>(room),
                                  [markLoading] { markLoading(false); });
    });
}

void EndPreview(MainManager& game) {
    game.ui.Popups->Hide();
    // Both rooms passed on are the current one here, since the preview never changed it.
    NotifyRoomChange(game, game.meta.CurrentRoomType(), false);
    game.states.SwitchToState(GameState::Design);
}

} // namespace Dodi
