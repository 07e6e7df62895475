#pragma once

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "merge/rules/Board.h"

namespace Engine {
class ParticleEffect;
class SortingGroup;
class SpriteRenderer;
} // namespace Engine

namespace MergeGame {

/// How deep things of the board lie: what stands lower on the screen is in front.
struct CellOffset {
    static constexpr float SelectedObjectZ = -5, ObjectsZ = -0.1f, BlockerZ = -0.2f, LayerYStep = 0.3f,
                           LayerXStep = 0.05f;
    static Base::Vector3 ObjectPlace(const CellLogic& cell) { return Place(cell, ObjectsZ); }
    static Base::Vector3 BlockerPlace(const CellLogic& cell) { return Place(cell, BlockerZ); }

private:
    static Base::Vector3 Place(const CellLogic& cell, float z) {
        const Base::Vector2 center = cell.Center();
        return {center, center.x * LayerXStep + center.y * LayerYStep + z};
    }
};

/// Something that stands on the board: a picture that can be squashed while it stands or flies.
class PieceView : public Engine::Component {
public:
    void SetPicture(const std::string& sprite);
    /// In front of all others for as long as it is held or flies.
    void SetRaised(bool raised);

    /// Swells and comes back.
    void Bounce(float strength = 0.18f);
    /// Grows out of nothing, with a swing.
    void PopUp(float from = 0.2f);
    /// Shrinks to nothing and goes back to the pool.
    void Vanish(float seconds = 0.2f);
    void Shake();

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;
    void Destroyed() override;
    /// One movement of the body at a time: the last one counts.
    void Move(Engine::Tween tween);

    Engine::Ref<Engine::SceneObject> body;
    Engine::Ref<Engine::SpriteRenderer> picture;
    Engine::Ref<Engine::SortingGroup> group;

private:
    Engine::Tween movement;
};

/// An item with its badges.
class ObjectView final : public PieceView {
public:
    /// Shows the stage that the item has now.
    void Show(const ObjectLogic& item);
    /// What changes all the time: the clock of a generator, and whether something lies over the item.
    void Refresh(const ObjectLogic& item);
    /// It would merge with the item that is held.
    void SetHighlighted(bool highlighted);
    void BurstBubble();
    /// A piggy says what it still wants.
    void SetTalking(const ObjectLogic& piggy, bool talking);

    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::SceneObject> energy, clock, hand, crown, bubble, glow, meal;
    Engine::Ref<Engine::SpriteRenderer> mealBar; // how much a piggy has got
    Engine::Ref<Engine::SceneObject> speech;
    Engine::Ref<Engine::SpriteRenderer> firstWish, secondWish;
};

/// A box or a web.
class BlockerView final : public PieceView {
public:
    void Show(const BlockerLogic& blocker);

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::SceneObject> lock;
};

} // namespace MergeGame
