#pragma once

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"

#include <vector>

namespace Dodi {

/// A stage of the way to the treasure: who stands where on it, and how it gets rid of those who drop out.
class TropicalQuestEventsScreenIsland final : public Engine::Component {
public:
    /// All places count from its middle.
    Base::Vector3 Middle() const { return middle; }
    Base::Vector3 PlayerPlace() const { return middle + playerAvatarPosition; }
    int Room() const { return static_cast<int>(avatarPositions.size()); }
    /// For those who drop out. Nobody else stands there then.
    int LooseRoom() const { return static_cast<int>(looseAvatarPositions.size()); }
    /// Of so many guests, the last of which are about to drop out.
    std::vector<Base::Vector3> PlacesFor(int guests, int dropping) const;

    /// An island that the player has left stays as it has thrown off its guests, and lies in the shade.
    void Show(bool isPassed);
    Engine::Tween PlayHideAnimation() const;
    /// Into the water.
    Engine::Tween DropOut(Engine::SceneObject& guest) const;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override { middle = Object().LocalPosition(); }

private:
    /// Its column breaks, it tips like a lever, it knocks them aside or turns.
    struct HideAnimation {
        Base::Vector3 guestsRise{0, 14, 0}, guestsFall{0, -230, 0};
        float guestsTurn = 0;
        Base::Vector3 way{0, -58, 0}; // of the island, which leans
        float turn = -5;
        float duration = 0.7f;
        Base::Curve ease;
        std::string sound = "tropical_quest_remove_column";

        HideAnimation();
        void Describe(Base::Fields& f);
    };

    Base::Vector3 playerAvatarPosition, middle;
    std::vector<Base::Vector3> avatarPositions;
    std::vector<int> looseAvatarPositions; // which of them are for those who drop out
    HideAnimation hideAnimation;
};

} // namespace Dodi
