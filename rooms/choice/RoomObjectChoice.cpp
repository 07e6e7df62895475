/*
 * Lets the player swap the object that a slot shows and see each one in the room before settling.
 * Offer stores the room, the slot and the callback, fills one card per look and must come first. A
 * tap on a card goes through Try, which changes the room and moves the mark, and Confirm lowers
 * the room, hides the frame and reports what the slot shows by then.
 */
#include "rooms/choice/RoomObjectChoice.h"

#include "engine/motion/Moves.h"
#include "rooms/objects/VisualComponent.h"
#include "ui/frames/UiManager.h"

namespace Dodi {

void RoomObjectChoice::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("cards", cards)("confirmButton", confirmButton)("hiddenBelow", hiddenBelow)("lift", lift);
}

std::vector<RoomObject*> RoomObjectChoice::LooksOf(const RoomObjectSlot& slot) {
    std::vector<RoomObject*> looks;
    for (auto& object : slot.RoomObjects)
        if (object->Id != 0) looks.push_back(object.Get());
    return looks;
}

void RoomObjectChoice::OnInitialize() {
    // Card i stands for looks[i], so the captured index is all that Try needs, whichever slot is
    // on offer.
    for (std::size_t i = 0; i < cards.size(); ++i)
        connections += cards[i].button->Clicked.Subscribe([this, i] { Try(static_cast<int>(i)); });
    connections += confirmButton->Clicked.Subscribe([this] { Confirm(); });
}

void RoomObjectChoice::Offer(Room& newRoom, RoomObjectSlot& newSlot, std::function<void(int)> onChosen) {
    room = &newRoom;
    slot = &newSlot;
    chosen = std::move(onChosen);
    looks = LooksOf(*slot);
    for (std::size_t i = 0; i < cards.size(); ++i) {
        // Cards beyond the number of looks are switched off and lose their picture, so nothing of
        // an earlier offer remains.
        cards[i].button->Object().SetActive(i < looks.size());
        const VisualComponent* visual = i < looks.size() ? looks[i]->Visual() : nullptr;
        const auto* picture =
            visual ? visual->Object().GetBelow<Engine::SpriteRenderer>(Engine::Inactive::Too) : nullptr;
        cards[i].picture->SetSprite(picture ? picture->sprite : nullptr);
    }
    Mark();
    Lift(slot->Object().LocalPosition().y < hiddenBelow);
}

void RoomObjectChoice::Lift(bool isUp) {
    if (!room) return;
    const float scale = room->Object().LocalScale().y;
    // With a lift of 3, a frame centre of 1 and a scale of 2, the room moves to y = 4 when up and
    // to -2 when down, which puts the frame's centre at 0.
    const float y = ((isUp ? lift : 0) - room->Frame.center.y) * scale;
    lifting.Kill();
    lifting = Engine::MoveLocalAxisTo(room->Object(), 1, y, 0.3f);
}

void RoomObjectChoice::Try(int card) {
    if (!slot || card < 0 || std::size_t(card) >= looks.size()) return;
    room->ChangeRoomObject(*slot, *looks[std::size_t(card)]);
    Mark();
}

void RoomObjectChoice::Mark() {
    for (std::size_t i = 0; i < cards.size(); ++i) cards[i].mark->SetActive(i < looks.size() && looks[i]->Active);
}

void RoomObjectChoice::Confirm() {
    const RoomObject* stays = slot ? slot->GetActiveObject() : nullptr;
    // Taking the callback out first means that a second Confirm has nothing left to call. It runs
    // last, when the frame has been told to hide, and not at all if the slot has no active object.
    const auto answer = std::exchange(chosen, nullptr);
    Lift(false);
    Ui().HideActiveFrame(*this);
    if (answer && stays) answer(stays->Id);
}

} // namespace Dodi
