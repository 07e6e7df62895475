#include "meta/home/RoomCoins.h"

#include "app/economy/Currencies.h"
#include "app/economy/RewardEnroller.h"
#include "app/storage/StorageManager.h"
#include "base/Find.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Camera.h"
#include "engine/input/Collider2D.h"
#include "engine/time/Clock.h"
#include "meta/MainManager.h"
#include "meta/quests/MetagameManager.h"
#include "meta/screens/MetaScreen.h"
#include "rooms/config/RoomsData.h"
#include "rooms/room/RoomObject.h"
#include "rooms/room/RoomObjectSlot.h"
#include "rooms/save/RoomsState.h"
#include "ui/frames/UiManager.h"

namespace Dodi {

using Engine::App;

/// Returns the record of a slot, and creates it if needed. Null for a room that the player has never entered.
static RoomSlotCoinsState* StateOf(MainManager& game, RoomType room, int slot) {
    RoomState* state = game.storage.GetOrCreateItem<RoomsStorage>().roomsStates.FindRoomState(room);
    if (!state) return nullptr;
    RoomSlotCoinsState* own = Base::FindBy(state->coinsStates, slot, &RoomSlotCoinsState::SlotId);
    return own ? own : &state->coinsStates.emplace_back(slot, 0);
}

/// Returns the screen over the room, at home and in the preview of another room.
MetaScreen* RoomCoins::Screen() const { return game.ui.Tabs->Find<MetaScreen>("MetaScreen"); }

int RoomCoins::CoinsLeft(int slot) const {
    const RoomPrefab* main = game.meta.Rooms()[BranchType::Main].Find(room); // rooms of other branches have no coins
    const auto config = main ? App().content.Load<RoomCoinsConfig>(main->roomCoinsConfig) : nullptr;
    const auto* own = config ? Base::FindBy(config->Datas, slot, &RoomCoinsConfig::RoomSlotCoinsData::slotId) : nullptr;
    const auto* state = own ? StateOf(game, room, slot) : nullptr;
    return state ? own->coinsCount - state->CoinsEarned : 0;
}

void RoomCoins::Touched(RoomObject& object) {
    const int slot = object.Slot().AnalyticsId;
    const MetaScreen* screen = Screen();
    using enum EndContentMetaScreenState;
    const auto contest = screen ? screen->EndContentState() : Inactive;
    const bool isContest = contest != Inactive && contest != InProgressRoomState;
    if (isContest || CoinsLeft(slot) <= 0) return; // a contest covers the room
    Taps& own = taps[slot];
    own.waiting = own.isPausing ? 1 : own.waiting + 1;
    object.PlayReaction("coin");
    if (!own.giving.IsRunning())
        own.giving.Start([this, shown = Engine::Ref(&object), slot] { return Give(shown, slot); });
}

Engine::Routine RoomCoins::Give(Engine::Ref<RoomObject> object, int slot) {
    co_await Engine::NextFrame();
    for (Taps& own = taps[slot]; own.waiting > 0;) {
        --own.waiting;
        own.isPausing = true;
        if (object && CoinsLeft(slot) > 0) Earn(*object, slot);
        co_await Engine::Seconds(0.6);
        own.isPausing = false;
    }
}

void RoomCoins::Earn(const RoomObject& object, int slot) {
    ++StateOf(game, room, slot)->CoinsEarned;
    game.storage.MarkForSaving<RoomsStorage>();
    constexpr int found = 1;
    game.rewards.ApplyReward(RewardInfo::HardCurrency(found), "click_reaction_reward", false);
    const auto* marked = object.Object().FindDescendant("RoomObjectCoinPivot");
    // the position of furniture is at its foot, so its collider gives the middle
    const auto* body = object.Object().Get<Engine::Collider2D>();
    const Base::Vector2 middle = body ? body->LocalBounds().Center() : Base::Vector2();
    const Base::Vector3 from = marked ? marked->Position() : object.Object().LocalToWorld({middle.x, middle.y, 0});
    if (MetaScreen* screen = Screen())
        screen->PlayCoin(game.ui.GameplayCamera->GetView().WorldToScreen(from).XY(), found,
                         game.currencies.GetHardCurrency());
}

} // namespace Dodi
