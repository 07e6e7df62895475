#pragma once

#include "engine/scene/SceneObject.h"
#include "minigames/pottery/Pot.h"

namespace QuonMinigames::Potter {

/// For vessels with a handle that grows with them: it spans its model between two heights of the wall, also while that
/// is shaped.
class PotHandle final : public Engine::Component {
public:
    Engine::Ref<Engine::SceneObject> model, topAnchor, bottomAnchor;
    float handleYRotation = 0; // degrees
    /// In shares of the height of the piece.
    float topAnchorY = 0.8f, bottomAnchorY = 0.3f;

    void Init(Pot& piece) {
        pot = &piece;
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
