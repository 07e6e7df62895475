#pragma once

#include "match3/view/elements/StateBasedCellObjectView.h"

/// The views of what receivers take off the board.
namespace Puzzle::Match3 {

/// Stone by stone it is uncovered, and flies off when the receivers have it.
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
    /// The rules let go of it a little later.
    void LastHitShown() override;

private:
    // --- what the designer sets
    MeshAnimation landing{"land", 0, true}; // after a fall; may be empty
    float deatDuration = 0;                 // seconds from the end of its last hit, which is heard, until it goes
};

/// Stretches its legs in the air.
class JumpingFrogView final : public ReceivedPieceView {
protected:
    void OnInit() override;
};

/// Only the level editor shows where it stands.
class ArtifactReceiverView final : public CellObjectView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    bool CanBeShaken() const override { return false; }

private:
    // --- what the designer sets
    Engine::Ref<Engine::SceneObject> image; // points down
    float imageRootOffset = 0.3f;           // against the way that pieces fall, in cells
};

} // namespace Puzzle::Match3
