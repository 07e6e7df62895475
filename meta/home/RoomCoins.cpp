/*
 * Turns touches on room objects into coins, up to the number that the config grants each slot. A
 * touch is counted for its slot, and one routine per slot pays the counted taps one after another.
 * Each payment raises the saved count before the reward is applied, and the coins left are worked
 * out afresh from config and save each time.
 */
#include "meta/home/RoomCoins.h"

#include "app/economy/Currencies.h"
#include "app/economy/RewardEnroller.h"
#include "app/storage/StorageManager.h"
#include "base/Find.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Camera.h"
#include "engine/input/Collider2D.h"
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
    RoomSlotCoinsState* coins = Base::FindBy(state->coinsStates, slot, &RoomSlotCoinsState::SlotId);
    if (coins) return coins;
    game.storage.MarkForSaving<RoomsStorage>();
    return &state->coinsStates.emplace_back(slot, 0);
}

/// Returns the screen over the room, at home and in the preview of another room.
MetaScreen* RoomCoins::Screen() const { return game.ui.Tabs->Find<MetaScreen>("MetaScreen"); }

// With a coinsCount of 5 and 3 earned, 2 are left. The result is negative if the config grants
// fewer coins than were already earned, so test it with `<= 0` or `> 0`, not for equality.
int RoomCoins::CoinsLeft(int slot) const {
    const RoomPrefab* prefab = game.meta.Rooms()[BranchType::Main].Find(room); // rooms of other branches have no coins
    const auto config = prefab ? App().content.Load<RoomCoinsConfig>(prefab->roomCoinsConfig) : nullptr;
    const auto* slotCoins =
        config ? Base::FindBy(config->Datas, slot, &RoomCoinsConfig::RoomSlotCoinsData::slotId) : nullptr;
    // The save is consulted only for slots in the config, because StateOf would add a record for
    // any other slot too.
    const auto* state = slotCoins ? StateOf(game, room, slot) : nullptr;
    return state ? slotCoins->coinsCount - state->CoinsEarned : 0;
}

void RoomCoins::Touched(RoomObject& object) {
    const int slot = object.Slot().AnalyticsId;
    const MetaScreen* screen = Screen();
    using enum EndContentMetaScreenState;
    const auto contest = screen ? screen->EndContentState() : Inactive;
    const bool isContest = contest != Inactive && contest != InProgressRoomState;
    if (isContest || CoinsLeft(slot) <= 0) return; // a contest covers the room
    Taps& slotTaps = taps[slot];
    // A tap during the pause sets the count to 1 even if more were waiting: with 2 left after a
    // coin, it drops to 1.
    slotTaps.waiting = slotTaps.isPausing ? 1 : slotTaps.waiting + 1;
    object.PlayReaction("coin");
    if (!slotTaps.giving.IsRunning())
        slotTaps.giving.Start([this, objectRef = Engine::Ref(&object), slot] { return PayTaps(objectRef, slot); });
}

Engine::Routine RoomCoins::PayTaps(Engine::Ref<RoomObject> object, int slot) {
    co_await Engine::NextFrame();
    // The reference stays valid across the pauses, since a std::map keeps its elements in place
    // when other slots are added.
    for (Taps& slotTaps = taps[slot]; slotTaps.waiting > 0;) {
        --slotTaps.waiting;
        slotTaps.isPausing = true;
        // Checked again, as the object may be gone by now, and two taps can be counted while one
        // coin is left. Such a tap is used up without a coin.
        if (object && CoinsLeft(slot) > 0) PayCoin(*object, slot);
        co_await Engine::Seconds(0.6);
        slotTaps.isPausing = false;
    }
}

// Call it only while CoinsLeft is above 0: then the record exists, and StateOf doesn't return
// null.
void RoomCoins::PayCoin(const RoomObject& object, int slot) {
    ++StateOf(game, room, slot)->CoinsEarned;
    game.storage.MarkForSaving<RoomsStorage>();
    constexpr int count = 1;
    game.rewards.ApplyReward(RewardInfo::HardCurrency(count), "click_reaction_reward", false);
    const auto* pivot = object.Object().FindDescendant("RoomObjectCoinPivot");
    // the position of furniture is at its foot, so its collider gives the middle
    const auto* collider = object.Object().Get<Engine::Collider2D>();
    // Without a collider this is the object's own origin.
    const Base::Vector2 middle = collider ? collider->LocalBounds().Center() : Base::Vector2();
    const Base::Vector3 from = pivot ? pivot->Position() : object.Object().LocalToWorld({middle.x, middle.y, 0});
    if (MetaScreen* screen = Screen())
        screen->PlayCoin(game.ui.GameplayCamera->GetView().WorldToScreen(from).XY(), count,
                         game.currencies.GetHardCurrency());
}

} // namespace Dodi
