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

/// Arrow on the belt, at the border where parcels leave its cell.
class ConveyorBeltView final : public Engine::Component {
public:
    void SetDirection(Direction direction);

    void Describe(Base::Fields& f) override { FIELDS(f, sprite, right, up, down); }

private:
    Engine::Ref<Engine::SpriteRenderer> sprite;
    std::shared_ptr<Engine::Sprite> right, up, down; // `right` is mirrored for left
};

/// Gate at one end of a belt that is no loop.
class ConveyorTeleportView final : public Engine::Component {
public:
    /// Sets the direction from the gate towards the belt. Returns false and changes nothing if there is no skin for it.
    bool SetDirection(Direction direction);
    /// Hides everything behind the gate.
    void Hide(bool isOn) { mask->SetActive(isOn); }

    void Describe(Base::Fields& f) override { FIELDS(f, back, frame, frameShadow, mask, root, skins); }

private:
    /// Look for one direction. Flipped horizontally for left, and vertically for up.
    struct Skin {
        Match3::Direction Direction = Match3::Direction::Right;
        std::shared_ptr<Engine::Sprite> BackSprite, FrameSprite, FrameShadowSprite;
        Base::Vector3 Offset, MaskOffset; // of the gate from the centre of its cell; of the mask from the gate
        void Describe(Base::Fields& f);
    };

    // --- fields of the template
    Engine::Ref<Engine::SpriteRenderer> back, frame, frameShadow; // parcels pass between `back` and `frame`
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
    /// Look and animations for one number of remaining hits.
    struct Skin {
        std::shared_ptr<Engine::Sprite> parcel, shadow; // `shadow` may be empty
        bool standIsActive = true;
        std::shared_ptr<const Engine::AnimatorPlan> plan; // empty: that of the template
        void Describe(Base::Fields& f);
    };

    // --- fields of the template
    std::vector<Skin> skins; // by remaining hits, from 0
    Engine::Ref<Engine::SpriteRenderer> sprite, shadow;
    Engine::Ref<Engine::SceneObject> stand;
    Engine::Ref<MeshClipAnimator> art;

    int grade = 0;
};

/// View of a conveyor belt with parcels. If the belt is no loop, each parcel that disappears behind the gate at the end
/// comes out of the gate at the beginning at the same time.
class ConveyorView final : public CellObjectView, public IGoalSourceView {
public:
    void Tap() override;
    /// Position of the parcel that is being opened.
    Base::Vector3 NextPieceOffset() const override;

    void Describe(Base::Fields& f) override;

protected:
    bool OutlivesObject() const override { return Observer().IsDead(); }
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
    Base::Vector3 PositionOf(int segment) const;
    void OnDied();

    // --- fields of the template
    Engine::Ref<TilemapController> ground; // floor below the belt, with rails
    Engine::Ref<ConveyorBeltView> belt;
    Engine::Ref<ConveyorTeleportView> teleport;
    Engine::Ref<ConveyorParcelView> parcel;
    Engine::Ref<Engine::SceneObject> parcelHit, parcelOpened, destroyed; // effects
    int destroyDelayMs = 100;

    std::vector<Engine::Ref<Engine::SceneObject>> pieces; // all parts from the pool
    std::vector<Engine::Ref<ConveyorParcelView>> parcels; // by their ids
    std::vector<Engine::Ref<ConveyorTeleportView>> gates; // empty if the belt is a loop
    Engine::Ref<ConveyorParcelView> twin;                 // second picture of the parcel that is in both gates
    bool isAtRest = false;                                // all parcels are in their cells
    Puzzle::CellPosition lastTap;
};

} // namespace Puzzle::Match3
