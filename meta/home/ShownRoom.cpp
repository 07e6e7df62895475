#include "meta/home/ShownRoom.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/content/CopyOf.h"
#include "meta/MainManager.h"
#include "meta/quests/MetagameManager.h"
#include "rooms/config/RoomsData.h"
#include "rooms/objects/AnimationModule.h"
#include "rooms/room/RoomManager.h"
#include "ui/frames/UiManager.h"
#include "ui/states/LoadingTask.h"

namespace Dodi {

ShownRoom::ShownRoom(MainManager& game)
    : game(game), host(game), coins(game), rooms(&Engine::CopyOf<RoomManager>("rooms/RoomManager")) {
    game.ui.GameplayCamera = rooms->RoomCamera;
    rooms->SetRoomsData(game.meta.Rooms(), host);
}

ShownRoom::~ShownRoom() {
    if (!rooms) return;
    rooms->UnloadCurrentRoom();
    rooms->Object().DestroyNow(); // at once, since the room uses `host` until it is destroyed
}

Engine::RoutineOf<bool> ShownRoom::Show(RoomType type, LoadingTask& loading, bool isPreview) {
    co_await Engine::App().content.StartLoading<Room>(game.meta.Rooms()[type].assetReferenceRoom.Address());
    loading.SetProgress(0.5f);
    if (!rooms->Initialize(type, game.meta.GetOpenedSlots(type), isPreview)) co_return false;
    coins.Enter(type);
    touches = rooms->CurrentRoom()->RoomObjectClicked.Subscribe([this](RoomObject& object) {
        if (rooms->IsBoxActive) return;          // only the box reacts to touches then
        object.Animations().PlayTapAnimation(1); // in addition to the click reactions of the object
        coins.Touched(object);
    });
    co_return true;
}

} // namespace Dodi
