#pragma once

#include "engine/scene/SceneObject.h"
#include "match3/rules/movement/Direction.h"
#include "match3/view/elements/GoalPieceView.h"
#include "match3/view/pieces/CellObjectView.h"
#include "match3/view/pieces/MeshAnimators.h"

namespace Engine {
struct AnimatorPlan;
class Sprite;
class SpriteRenderer;
} // namespace Engine

namespace Puzzle::Match3 {

class IConveyorCellObject;
class TilemapController;

/// An arrow of the belt, on the border of its cell that parcels cross.
class ConveyorBeltView final : public Engine::Component {
public:
    void SetDirection(Direction direction);

    void Describe(Base::Fields& f) override { FIELDS(f, sprite, right, up, down); }

private:
    Engine::Ref<Engine::SpriteRenderer> sprite;
    std::shared_ptr<Engine::Sprite> right, up, down; // to the left it is the first one, mirrored
};

/// The gate at an end of an open belt.
class ConveyorTeleportView final : public Engine::Component {
public:
    /// Into which it looks, towards the belt. False: it has no skin for that, and nothing changes.
    bool SetDirection(Direction direction);
    /// Hides what is behind it.
    void Hide(bool isOn) { mask->SetActive(isOn); }

    void Describe(Base::Fields& f) override { FIELDS(f, back, frame, frameShadow, mask, root, skins); }

private:
    /// Mirrored from side to side when it looks to the left, and upside down when it looks up.
    struct Skin {
        Match3::Direction Direction = Match3::Direction::Right;
        std::shared_ptr<Engine::Sprite> BackSprite, FrameSprite, FrameShadowSprite;
        Base::Vector3 Offset, MaskOffset; // from the middle of its cell; of the mask from there
        void Describe(Base::Fields& f);
    };

    // --- what the designer sets
    Engine::Ref<Engine::SpriteRenderer> back, frame, frameShadow; // parcels go between the first two
    Engine::Ref<Engine::SceneObject> mask, root;
    std::vector<Skin> skins;
};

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
        bool standIsActive = true;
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
class ConveyorView final : public CellObjectView, public IGoalSourceView {
public:
    void Tap() override;
    /// That of the cell whose parcel is just being opened.
    Base::Vector3 GoalPlace() const override;

    void Describe(Base::Fields& f) override;

protected:
    bool GoesLater() const override { return Observer().IsDead(); }
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnBeforeDestroy() override;
    bool CanHideView() const override { return true; }

private:
    const IConveyorCellObject& Conveyor() const;
    Engine::SceneObject& Lay(const Engine::SceneObject& piece, Base::Vector3 position);
    void LayGate(CellOffset cell, Direction direction);
    void LayBelt();
    void PlaceParcels();
    void PassGates(ConveyorParcelView& passing, float progress);
    void SetBehindGates(ConveyorParcelView& view, bool isBehind) const;
    void SetOff();
    void OnDamaged(int segment);
    Base::Vector3 PlaceOf(int segment) const;
    void OnDied();

    // --- what the designer sets
    Engine::Ref<TilemapController> ground; // with its rails
    Engine::Ref<ConveyorBeltView> belt;
    Engine::Ref<ConveyorTeleportView> teleport;
    Engine::Ref<ConveyorParcelView> parcel;
    Engine::Ref<Engine::SceneObject> parcelHit, parcelOpened, destroyed; // effects
    int destroyDelayMs = 100;

    std::vector<Engine::Ref<Engine::SceneObject>> pieces; // all that was laid
    std::vector<Engine::Ref<ConveyorParcelView>> parcels; // by their ids
    std::vector<Engine::Ref<ConveyorTeleportView>> gates; // none: the belt has no end
    Engine::Ref<ConveyorParcelView> twin;                 // of the one that is in both gates
    bool isAtRest = false;                                // all parcels lie in their cells
    Puzzle::CellPosition lastTap;
};

} // namespace Puzzle::Match3
