#pragma once

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"

#include <vector>

namespace Dodi {

/// Island for one stage of the event: has the places of the avatars, and the animation that throws off those who drop
/// out.
class TropicalQuestEventsScreenIsland final : public Engine::Component {
public:
    /// Centre of the island. Like all places below, it is a local position in the parent of the island.
    Base::Vector3 Middle() const { return middle; }
    Base::Vector3 PlayerPlace() const { return middle + playerAvatarPosition; }
    /// Number of places for opponents.
    int OpponentPlaceCount() const { return static_cast<int>(avatarPositions.size()); }
    /// Number of places for opponents who are about to drop out. Nobody else stands there during the animation.
    int LoosePlaceCount() const { return static_cast<int>(looseAvatarPositions.size()); }
    /// Returns the places for so many opponents. The last `dropping` of them are about to drop out.
    std::vector<Base::Vector3> PlacesFor(int opponents, int dropping) const;

    /// Shows the island before the player leaves it, or, with isPassed, after its hide animation and darkened.
    void Show(bool isPassed);
    Engine::Tween PlayHideAnimation() const;
    /// Lets an avatar fall into the water.
    Engine::Tween DropOut(Engine::SceneObject& avatar) const;

    void Describe(Base::Fields& f) override;

protected:
    void Created() override { middle = Object().LocalPosition(); }

private:
    /// Animation that throws the avatars (`guests…`) off the island. Each island has its own: one sinks, others tip or
    /// turn. Turns are in degrees.
    struct HideAnimation {
        Base::Vector3 guestsRise{0, 14, 0}, guestsFall{0, -230, 0};
        float guestsTurn = 0;
        Base::Vector3 way{0, -58, 0}; // movement of the island
        float turn = -5;
        float duration = 0.7f;
        Base::Curve ease;
        std::string sound = "tropical_quest_remove_column";

        HideAnimation();
        void Describe(Base::Fields& f);
    };

    Base::Vector3 playerAvatarPosition, middle;
    std::vector<Base::Vector3> avatarPositions; // of opponents; relative to `middle`, like playerAvatarPosition
    std::vector<int> looseAvatarPositions;      // indexes of the places for those who drop out
    HideAnimation hideAnimation;
};

} // namespace Dodi
