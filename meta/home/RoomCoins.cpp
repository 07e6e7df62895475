#include "meta/home/RoomCoins.h"

#include "app/economy/Currencies.h"
#include "app/economy/RewardEnroller.h"
#include "app/storage/StorageManager.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Camera.h"
#include "engine/input/Collider2D.h"
#include "engine/time/Clock.h"
#include "meta/MainManager.h"
#include "meta/home/Home.h"
#include "meta/quests/MetagameManager.h"
#include "rooms/config/RoomsData.h"
#include "rooms/room/RoomObject.h"
#include "rooms/room/RoomObjectSlot.h"
#include "rooms/save/RoomsState.h"
#include "ui/frames/UiManager.h"

#include <algorithm>

namespace Dodi {

using Engine::App;

static RoomSlotCoinsState& StateOf(MainManager& game, int slot) {
    auto& states = game.storage.GetOrCreateItem<RoomsStorage>().roomsStates.GetCurrentRoomState().coinsStates;
    const auto own = std::ranges::find(states, slot, &RoomSlotCoinsState::SlotId);
    return own == states.end() ? states.emplace_back(slot, 0) : *own;
}

int RoomCoins::Left(int slot) const {
    const auto config =
        App().content.Load<RoomCoinsConfig>(game.meta.Rooms()[game.meta.CurrentRoomType()].roomCoinsConfig);
    if (!config) return 0;
    const auto own = std::ranges::find(config->Datas, slot, &RoomCoinsConfig::RoomSlotCoinsData::slotId);
    return own == config->Datas.end() ? 0 : own->coinsCount - StateOf(game, slot).CoinsEarned;
}

void RoomCoins::Touched(RoomObject& object) {
    const int slot = object.Slot().AnalyticsId;
    const MetaScreen* screen = game.CurrentHome ? game.CurrentHome->Screen() : nullptr;
    using enum EndContentMetaScreenState;
    const auto contest = screen ? screen->EndContentState() : Inactive;
    const bool isContest = contest != Inactive && contest != InProgressRoomState;
    if (isContest || Left(slot) <= 0) return; // its place lies over the room
    object.PlayReaction("coin");
    Pause& pause = pauses[slot];
    if (App().clock.Now() >= pause.until)
        Earn(object, slot);
    else if (!pause.waiting.IsRunning())
        pause.waiting.Start([this, own = Engine::Ref(&object), slot] { return EarnLater(own, slot); });
}

Engine::Routine RoomCoins::EarnLater(Engine::Ref<RoomObject> object, int slot) {
    co_await Engine::Until([this, slot] { return App().clock.Now() >= pauses[slot].until; });
    if (object && Left(slot) > 0) Earn(*object, slot);
}

void RoomCoins::Earn(const RoomObject& object, int slot) {
    constexpr double pause = 0.6;
    pauses[slot].until = App().clock.Now() + pause;
    ++StateOf(game, slot).CoinsEarned;
    game.storage.MarkForSaving<RoomsStorage>();
    constexpr int found = 1;
    game.rewards.ApplyReward(RewardInfo::HardCurrency(found), "click_reaction_reward", false);
    const auto* marked = object.Object().FindDescendant("RoomObjectCoinPivot");
    const auto* body = object.Object().Get<Engine::Collider2D>(); // furniture stands on its position
    const Base::Vector2 middle = body ? body->LocalBounds().Center() : Base::Vector2();
    const Base::Vector3 from = marked ? marked->Position() : object.Object().LocalToWorld({middle.x, middle.y, 0});
    if (MetaScreen* screen = game.CurrentHome ? game.CurrentHome->Screen() : nullptr)
        screen->PlayCoin(game.ui.GameplayCamera->GetView().WorldToScreen(from).XY(), found,
                         game.currencies.GetHardCurrency());
}

} // namespace Dodi
