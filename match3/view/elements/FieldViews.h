#pragma once

#include "match3/view/board/BoardEffectViews.h"
#include "match3/view/elements/OrderViews.h"

/// The views of elements that lie over a part of the board until they have got their pieces.
namespace Puzzle::Match3 {

class TilemapController;

/// The last pieces are still in the air when the element is gone by the rules. The view waits for them.
class FieldView : public OrderView {
public:
    void Describe(Base::Fields& f) override;

protected:
    bool GoesLater() const override;
    void OnInit() override;
    void OnLanded(Engine::SceneObject& place) override;

    /// All pieces have come. Ends with `Burst`.
    virtual void End() = 0;
    /// What is left of it flies to the goal that counts it.
    void Burst();

    /// Ends when nothing more comes and all is shown.
    void CheckEnd();
    virtual bool HasMoreToShow() const { return false; }

    CellOffset Size() const { return size; }
    /// From the middle of the field.
    Base::Vector3 PlaceOf(CellOffset cell) const;

private:
    // --- what the designer sets
    Engine::Ref<TilemapController> surface;
    Engine::Ref<Engine::SceneObject> middle;    // what stands there, and the surface
    Engine::Ref<Engine::SceneObject> cellBurst; // an effect
    Engine::Ref<Engine::SceneObject> won;       // what flies to a goal
    int goesAfterBurstMs = 0;                   // when no goal wants it
    BoardShakeData boardShake;

    CellOffset size;
    bool isEnding = false;
};

/// A basket with the number of pieces that it still wants. It gets hot.
class BasketballFieldView final : public FieldView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void OnLanded(Engine::SceneObject& place) override;
    void End() override;

private:
    void Explode();

    // --- what the designer sets
    Engine::Ref<Engine::SceneObject> flame, bigFlame;           // from the first piece on, and when few are left
    std::vector<Engine::Ref<Engine::SpriteRenderer>> trimmings; // of the walls, in the tone of the pieces
    Engine::Ref<Engine::SceneObject> explosion;                 // in that tone, too
    int countGoalsForBigFlame = 5;
    int explosionVfxDelayMs = 500;
};

/// A jigsaw of which each piece that comes uncovers one, a little after that was on its way. Rolled up, it is what a
/// goal counts.
class TreasureMapView final : public FieldView {
public:
    Engine::SceneObject* FindTargetTransform(const IEntityData& data) override;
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
    using Places = std::vector<Engine::SceneObject*>;

    Engine::SceneObject* TakeHidden();
    Engine::SceneObject* TakePromised(Places& from, Places& forTheOther);
    void Reveal(Engine::SceneObject& place);

    // --- what the designer sets
    Engine::Ref<Engine::SceneObject> puzzle, piece; // where the pieces lie, and how one is built
    Engine::Ref<Engine::SpriteRenderer> cracks;     // in the ground, as large as that
    Engine::Ref<Engine::SceneObject> completed;     // an effect
    Engine::Ref<Engine::SceneObject> stars;         // another one, all over the map
    int revealDelayMs = 1700, rollUpDurationMs = 1000;
    BoardShakeData shakeData{Base::Curve({{0, 0.05f}, {0.3f, 0}}), 26, 0, false}; // when it is touched

    Places pieces, hidden;   // hidden ones that are promised to nobody yet
    Places flownTo, counted; // of one piece the flight and the count come in any order: who waits for the other
    int revealing = 0;
    Engine::SceneObject* next = nullptr;
};

} // namespace Puzzle::Match3
