/*
 * Shows another room behind the MetaScreen tab with swipes locked, and offers the way back once
 * the timelapse has signalled its end.
 */
#include "meta/home/RoomPreview.h"

#include "meta/MainManager.h"
#include "meta/home/RoomNavigation.h"
#include "meta/screens/MetaHudScreen.h"
#include "meta/screens/MetaScreen.h"
#include "rooms/room/RoomManager.h"
#include "ui/frames/UiManager.h"

namespace Dodi {

Engine::RoutineOf<bool> RoomPreview::Begin(RoomType type, LoadingTask& loading) {
    swipeLock.emplace(game.ui, "ShowRoomSequence", InputManager::LockLevel::LockSwipes);
    // Subscribed before Show, so that a signal sent while the room is being set up isn't missed.
    finished = room.Manager().PreviewTimelapseFinished.Subscribe([this] { ShowCloseButton(); });
    if (!(co_await room.Show(type, loading, true)).value_or(false)) co_return false;
    game.ui.Tabs->ShowTab("MetaScreen", true); // the room is visible behind this tab
    game.ui.EnableUi();
    game.ui.Screens->Hide();
    if (auto* screen = game.ui.Tabs->Find<MetaScreen>("MetaScreen")) screen->SetState(MetaScreenState::Finalization);
    co_return true;
}

void RoomPreview::ShowCloseButton() {
    swipeLock.reset();
    // The handler of the button holds the game but not `this`, so it doesn't depend on the
    // lifetime of this object.
    game.ui.Popups->Show("CommonClosePopup", [&game = game](BaseFrame* frame) {
        if (auto* popup = dynamic_cast<CommonClosePopup*>(frame)) popup->OnClosePressed = [&game] { EndPreview(game); };
    });
}

} // namespace Dodi
