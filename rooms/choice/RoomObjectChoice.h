#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "rooms/room/Room.h"
#include "ui/frames/BaseFrame.h"

namespace Dodi {

/// Offers the looks of a thing, below the room in which the player sees it:
///
///     ui.Windows->Show("RoomObjectChoice", [&](BaseFrame* frame) {
///         if (auto* choice = dynamic_cast<RoomObjectChoice*>(frame)) choice->Offer(room, slot, [](int objectId) {…});
///     });
class RoomObjectChoice final : public BaseFrame {
public:
    /// What can be chosen: all but the old thing.
    static std::vector<RoomObject*> LooksOf(const RoomObjectSlot& slot);

    /// The slot is open. The answer comes once, when the player is content or goes back.
    void Offer(Room& newRoom, RoomObjectSlot& newSlot, std::function<void(int objectId)> onChosen);
    /// Shows another one in the room.
    void Try(int card);
    void Confirm();

    std::function<void()> OnCloseRequestedByBackButton() override {
        return [this] { Confirm(); };
    }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    struct Card {
        Engine::Ref<Engine::Button> button;
        Engine::Ref<Engine::Image> picture;
        Engine::Ref<Engine::SceneObject> mark;
        void Describe(Base::Fields& f) { f("button", button)("picture", picture)("mark", mark); }
    };
    void Mark();
    /// Brings the room up while the cards would hide what they are about.
    void Lift(bool isUp);

    std::vector<Card> cards;
    Engine::Ref<Engine::Button> confirmButton;
    float hiddenBelow = 0, lift = 0; // in units of the room
    Engine::Tween lifting;
    Engine::Ref<Room> room;
    Engine::Ref<RoomObjectSlot> slot;
    std::vector<RoomObject*> looks; // of the slot, a card each
    std::function<void(int)> chosen;
};

} // namespace Dodi
