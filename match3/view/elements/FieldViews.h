#pragma once

#include "match3/view/board/BoardEffectViews.h"
#include "match3/view/elements/OrderViews.h"

// Views of elements that cover a part of the board until they have collected their pieces.
namespace Puzzle::Match3 {

class TilemapController;

/// Base of the views of elements that cover a part of the board. Waits for the last flying pieces, although the rules
/// have removed the element already.
class FieldView : public OrderView {
public:
    void Describe(Base::Fields& f) override;

protected:
    bool OutlivesObject() const override;
    void OnInit() override;
    void OnUpdate(DeltaTime dTime) override;
    void OnLanded(Engine::SceneObject& target) override;

    /// Called when all pieces have landed. Must call Burst() at the end.
    virtual void End() = 0;
    /// Plays the end of the element. If a goal counts it, `won` flies there.
    void Burst();

    /// Calls End() if no more pieces are expected and everything has been shown.
    void CheckEnd();
    virtual bool HasMoreToShow() const { return false; }

    CellOffset Size() const { return size; }
    /// Returns the position of a cell relative to the centre of the field.
    Base::Vector3 PositionOf(CellOffset cell) const;

private:
    // --- fields of the template
    Engine::Ref<TilemapController> surface;
    Engine::Ref<Engine::SceneObject> middle;    // parent of the surface and of everything on it
    Engine::Ref<Engine::SceneObject> cellBurst; // an effect
    Engine::Ref<Engine::SceneObject> won;       // flies to the goal
    int goesAfterBurstMs = 0;                   // from Burst() to the end, if no goal wants the element
    BoardShakeData boardShake;

    CellOffset size;
    bool isEnding = false;
};

/// View of a basketball field, with the number of missing pieces. Flames show how few are left.
class BasketballFieldView final : public FieldView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnLanded(Engine::SceneObject& target) override;
    void End() override;

private:
    void Explode();

    // --- fields of the template
    Engine::Ref<Engine::SceneObject> flame, bigFlame;           // from the first piece on; when few pieces are left
    std::vector<Engine::Ref<Engine::SpriteRenderer>> trimmings; // parts of the walls in the colour of the pieces
    Engine::Ref<Engine::SceneObject> explosion;                 // in the same colour
    int countGoalsForBigFlame = 5;
    int explosionVfxDelayMs = 500;
};

/// View of a treasure map, a jigsaw: each collected piece uncovers one part. The complete map is rolled up and flies to
/// its goal.
class TreasureMapView final : public FieldView {
public:
    Engine::SceneObject* FindTargetTransform(const IEntityData& data) override;
    /// Each piece uses its own flight.
    const CollectTransformAnimationFactory* GetOverrideAnimationFactory() const override { return nullptr; }
    void Tap() override;

    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnBeforeDestroy() override;
    Engine::SceneObject& Landing() const override { return *next; }
    void OnLanded(Engine::SceneObject&) override { CheckEnd(); }
    bool HasMoreToShow() const override { return revealing > 0; }
    void End() override;

private:
    using Parts = std::vector<Engine::SceneObject*>;

    Engine::SceneObject* TakeHidden();
    Engine::SceneObject* TakePromised(Parts& from, Parts& promised);
    void Reveal(Engine::SceneObject& part);

    // --- fields of the template
    Engine::Ref<Engine::SceneObject> puzzle, piece; // parent of the parts, and the template of a part
    Engine::Ref<Engine::SpriteRenderer> cracks;     // cover the whole floor
    Engine::Ref<Engine::SceneObject> completed;     // an effect
    Engine::Ref<Engine::SceneObject> stars;         // effect over the whole map
    int revealDelayMs = 1700, rollUpDurationMs = 1000;
    BoardShakeData shakeData{Base::Curve({{0, 0.05f}, {0.3f, 0}}), 26, 0, false}; // after a tap

    Parts pieces, hidden; // `hidden`: parts that no piece is going to uncover yet
    /// Flights and the counter of the goal choose the next part in any order. flownTo: chosen by a flight, not counted
    /// yet. counted: chosen by the counter, without a flight yet.
    Parts flownTo, counted;
    int revealing = 0;
    Engine::SceneObject* next = nullptr;
};

} // namespace Puzzle::Match3
