#pragma once

#include "match3/view/pieces/CellObjectView.h"
#include "match3/view/pieces/MeshAnimators.h"

namespace Engine {
struct AnimatorPlan;
class Sprite;
class SpriteRenderer;
} // namespace Engine

namespace Puzzle::Match3 {

class BoardSpriteMask;
class IConveyorCellObject;

/// A parcel on a belt.
class ConveyorParcelView final : public Engine::Component {
public:
    void SetGrade(int newGrade);
    int Grade() const { return grade; }
    void Play(const char* clip) { art->LaunchAnimation(AnimationMode::SetTrack, {clip, 0, true}); }

    void Describe(Base::Fields& f) override;

private:
    /// How it looks and moves with so many hits left.
    struct Skin {
        std::shared_ptr<Engine::Sprite> parcel, shadow; // the second one may be empty
        bool hasStand = true;
        std::shared_ptr<const Engine::AnimatorPlan> plan; // none: that of the template
        void Describe(Base::Fields& f);
    };

    // --- what the designer sets
    std::vector<Skin> skins; // from 0 hits on
    Engine::Ref<Engine::SpriteRenderer> sprite, shadow;
    Engine::Ref<Engine::SceneObject> stand;
    Engine::Ref<MeshClipAnimator> art;

    int grade = 0;
};

/// Lays a belt cell by cell and carries the parcels along. On one that is open they slide behind the gate at its end,
/// and at the same time out from behind that at its beginning.
class ConveyorView final : public CellObjectView {
public:
    void Tap() override;
    bool SmartDestroy() override;

    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;
    bool CanHideView() const override { return true; }

private:
    const IConveyorCellObject& Conveyor() const;
    Engine::SceneObject& Lay(const Engine::SceneObject& piece, Base::Vector3 position, float angle);
    void LayBelt();
    void LayKnobs();
    void PlaceParcels();
    void PassGates(ConveyorParcelView& passing, float progress);
    void SetBehindGates(ConveyorParcelView& view, bool isBehind) const;
    void SetOff();
    void OnDamaged(int segment);
    void OnDied();

    // --- what the designer sets
    /// Of a cell, between two cells, where its rails meet in a turn, and at the ends of an open belt.
    Engine::Ref<Engine::SceneObject> belt, link, knob, gate;
    Engine::Ref<ConveyorParcelView> parcel;
    Engine::Ref<BoardSpriteMask> beyondGates;                            // hides what is behind them
    Engine::Ref<Engine::SceneObject> parcelHit, parcelOpened, destroyed; // effects
    int destroyDelayMs = 100;

    std::vector<Engine::Ref<Engine::SceneObject>> pieces; // all that was laid
    std::vector<Engine::Ref<ConveyorParcelView>> parcels; // by their ids
    Engine::Ref<ConveyorParcelView> twin;                 // of the one that is in both gates
    Puzzle::CellPosition lastTap;
};

} // namespace Puzzle::Match3
