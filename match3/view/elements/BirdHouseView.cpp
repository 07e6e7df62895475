/*
 * Shows a house that lets out goal pieces, driven by events of the rules and not by damage.
 * `isOpened` and the death of the house decide Health(), which in turn selects the grade to show.
 * The end of the pre-game animation opens the house, each Score plays a shot, and ScoreEnded
 * closes it. If there is a `broken` sprite, the dead house stays as a ruin.
 */
#include "match3/view/elements/BirdHouseView.h"

#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/elements/Health.h"
#include "match3/rules/mechanisms/BirdHouse.h"
#include "match3/rules/playing/PreGame.h"

namespace Puzzle::Match3 {

void BirdHouseView::Describe(Base::Fields& f) {
    StateBasedCellObjectView::Describe(f);
    FIELDS(f, ofBirds, place, broken, openAnimation, closedAnimation);
}

void BirdHouseView::OnInit() {
    const auto& house = static_cast<const IBirdHouseCellObject&>(Observer());
    // Reset before the base class starts, because Health() depends on it.
    isOpened = false;
    StateBasedCellObjectView::OnInit();
    if (const auto* preGame =
            house.Owner()->Owner().GetComponent<IPreGameAnimationBoardComponent>()) // null in the editor
        events += preGame->AnimationEnded.Subscribe([this] { SetOpen(true); });
    events += house.Score.Subscribe([this] {
        const auto* health = Observer().GetComponent<IHealthCellObjectComponent>();
        Play({"shoot", 0, true});
        // A house without a health component plays "Damage".
        PlayOwn(health && health->Health() < 1 ? "Destroy" : "Damage");
    });
    events += house.ScoreEnded.Subscribe([this] { SetOpen(false); });
    if (broken)
        events += house.Died.Subscribe([this] {
            PlayEndSound();
            ShowHit(Damage(0, DamageType::Custom, 1));
        });
}

/// Ignores taps while pieces come out.
void BirdHouseView::Tap() {
    if (!Art().IsPlaying(0, "shoot")) StateBasedCellObjectView::Tap();
}

void BirdHouseView::FatalDamageReceived() {
    // Clears the running clip before the sprite is swapped. The low sorting order then lets pieces
    // pass in front of the ruin.
    ResetArt();
    Body().sprite = broken;
    Play({"land"});
    auto& group = Object().GetOrAdd<Engine::SortingGroup>();
    group.SetLayer(Engine::SortingLayer::Default);
    group.SetOrder(1);
}

void BirdHouseView::SetOpen(bool isOpen) {
    // Must change before UpdateLook(), since Health() turns it into grade 2 or 1.
    isOpened = isOpen;
    UpdateLook();
    Play(isOpen ? openAnimation : closedAnimation);
}

const std::vector<GradeData>& BirdHouseView::Grades() const {
    const bool isForBirds = !ofBirds.empty() && dynamic_cast<const BirdHouseCellObjectData*>(&Observer().GetData());
    return isForBirds ? ofBirds : StateBasedCellObjectView::Grades();
}

int BirdHouseView::Health() const { return Observer().IsDead() ? 0 : isOpened ? 2 : 1; }

} // namespace Puzzle::Match3
