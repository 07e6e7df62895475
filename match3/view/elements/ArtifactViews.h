#pragma once

#include "match3/view/elements/StateBasedCellObjectView.h"

// Views of pieces that leave the board through receivers, and of the receivers.
namespace Puzzle::Match3 {

/// View of an artifact of 2 x 2 cells. It is uncovered step by step, and flies to its goal when the receivers have it.
class Artifact2x2View final : public StateBasedCellObjectView {
protected:
    void OnInit() override;
    int Health() const override;
    void FatalDamageReceived() override;
};

class ReceivedPieceView : public StateBasedCellObjectView {
public:
    void Describe(Base::Fields& f) override {
        StateBasedCellObjectView::Describe(f);
        FIELDS(f, landing, deatDuration);
    }

protected:
    void OnInit() override;
    void GravityFallFinish() override;
    /// Does nothing while the piece is still alive in the rules.
    void LastHitShown() override;

private:
    // --- fields of the template
    MeshAnimation landing{"land", 0, true}; // after a fall; may be empty
    float deatDuration = 0;                 // seconds from the end sound to the end of the view
};

/// View of a frog, with its own clips for jumps and falls.
class JumpingFrogView final : public ReceivedPieceView {
protected:
    void OnInit() override;
};

/// View of a receiver, visible only in the level editor.
class ArtifactReceiverView final : public CellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    bool CanBeShaken() const override { return false; }

private:
    // --- fields of the template
    Engine::Ref<Engine::SceneObject> image; // points down
    float imageRootOffset = 0.3f;           // in cells, against the direction of the fall
};

} // namespace Puzzle::Match3
