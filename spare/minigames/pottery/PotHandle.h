#pragma once

#include "engine/scene/SceneObject.h"
#include "minigames/pottery/Pot.h"

namespace QuonMinigames::Potter {

/// Handle of a vessel. It is scaled so that it reaches from one height of the wall to another, also while the player
/// shapes the vessel.
class PotHandle final : public Engine::Component {
public:
    Engine::Ref<Engine::SceneObject> model, topAnchor, bottomAnchor;
    float handleYRotation = 0; // degrees
    /// Heights of the two ends, from 0 (foot) to 1 (rim).
    float topAnchorY = 0.8f, bottomAnchorY = 0.3f;

    void Init(Pot& newPot) {
        pot = &newPot;
        originalAnchorsDistance = (topAnchor->Position() - bottomAnchor->Position()).Length();
    }
    void Describe(Base::Fields& f) override {
        FIELDS(f, model, topAnchor, bottomAnchor, handleYRotation, topAnchorY, bottomAnchorY);
    }

protected:
    void Created() override;
    void Update() override;

private:
    Engine::Ref<Pot> pot;
    float originalAnchorsDistance = 1;
};

} // namespace QuonMinigames::Potter
