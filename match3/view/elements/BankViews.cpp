/*
 * Shows the bank's vault, its guards and their health bars. A guard that is an IBankElement with a
 * bar takes its hits from DamageApplied, while the usual OnDamaged() stays silent, so that no hit
 * is shown twice. Hit animations of guards and vault pass through TryBeginHit(), which limits how
 * often they start. The vault counts keys on arrival, not when the rules count them. The last
 * arrival sends OpenBankCommand, and the look changes when the bank reports Opened.
 */
#include "match3/view/elements/BankViews.h"

#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "match3/rules/generators/Bank.h"
#include "match3/rules/generators/Fireball.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/binding/ViewContext.h"

#include <algorithm>
#include <utility>

namespace Puzzle::Match3 {

using Base::Vector3;

namespace {

/// Returns true for damage by a fireball, which plays its own sound.
bool IsOfFireball(const Damage& damage) {
    // Damage without custom data gives null here and counts as not of a fireball.
    const auto* hit = dynamic_cast<const DefaultCustomData*>(damage.CustomData);
    return hit && dynamic_cast<const IColorlessFireballCellObject*>(hit->Source);
}

} // namespace

void HealthBar::Describe(Base::Fields& f) { FIELDS(f, bar, number, width); }

void HealthBar::Begin(int newMaxHealth) {
    // At least 1, because Show() divides by it. Begin() must come before the first Show() with
    // real health, or the bar is measured against the wrong maximum.
    maxHealth = std::max(newMaxHealth, 1);
    Show(maxHealth);
}

void HealthBar::Show(int health) {
    Object().SetActive(health > 0 && health < maxHealth);
    const float length = width * static_cast<float>(health) / static_cast<float>(maxHealth);
    // The bar shrinks towards its left end. With a width of 1.4 and health 5 of 10 it is 0.7 long
    // and moves to x = -0.35, so its left edge stays at -0.7. The minimum length keeps a sliver
    // visible at very low health.
    bar->size.x = std::max(length, 0.12f);
    bar->Object().SetLocalPosition({(bar->size.x - width) / 2, 0, 0});
    number->SetText(std::to_string(health));
}

// --- guards

void BankGuardView::Describe(Base::Fields& f) {
    StateBasedCellObjectView::Describe(f);
    FIELDS(f, healthBar, key, isStretched, stand, sways, damageDelayMs);
}

const IBankElement* BankGuardView::Element() const { return dynamic_cast<const IBankElement*>(&Observer()); }

int BankGuardView::Health() const {
    const IBankElement* element = Element();
    if (!element) return StateBasedCellObjectView::Health();
    // A guard that dies with the vault still has health left, so IsDead() has to be checked as
    // well.
    return !element->IsDead() && element->Health() > 0 ? 1 : 0;
}

MeshAnimation BankGuardView::DamageAnimation() const {
    const auto* hit = LastDamage() ? dynamic_cast<const DefaultCustomData*>(LastDamage()->CustomData) : nullptr;
    const bool isPlain = hit && hit->CustomTypeName() == "DefaultCustomData"; // flying objects hit from above
    if (!sways || !isPlain || !hit->TargetCell || IsEnding()) return StateBasedCellObjectView::DamageAnimation();
    // A hit cell at X = 4 with the view at X = 3 gives "swayLeft". A hit in the view's own column
    // counts as one from the left and gives "swayRight".
    return {hit->TargetCell->Position().X > CellPosition().X ? "swayLeft" : "swayRight", 0, true};
}

/// Returns true if the element has died with the vault, and not by a hit.
bool BankGuardView::GoesWithVault() const {
    const IBankElement* element = Element();
    return element && element->IsDead() && element->Health() > 0;
}

void BankGuardView::PlayHitSound(int healthLeft) const {
    // Guards that go down with the vault make no hit sound of their own, and a fireball brings its
    // own.
    if (!GoesWithVault() && !(Element() && LastDamage() && IsOfFireball(*LastDamage())))
        StateBasedCellObjectView::PlayHitSound(healthLeft);
}

/// An IBankElement with a health bar shows its hits in OnHit().
void BankGuardView::OnDamaged(const Damage& damage) {
    if (!Element() || !healthBar) StateBasedCellObjectView::OnDamaged(damage);
}

bool BankGuardView::TryBeginHit() {
    // With a delay of 200, a hit at 1000 blocks others until 1200. One at 1100 is refused and does
    // not extend the wait, and one at 1200 begins. A delay of 0 refuses none.
    const Time now = Game().Observer().CurrentTime();
    if (now < nextDamage) return false;
    nextDamage = now + DeltaTime(damageDelayMs);
    return true;
}

/// Called before the guard may die of the hit. Plays the sound of each hit, but not each animation.
void BankGuardView::OnHit(const Damage& damage) {
    // Element() and `healthBar` are not null here, because OnInit() subscribes this handler after
    // checking both.
    const IBankElement& element = *Element();
    healthBar->Show(element.Health());
    // The time limit must not swallow the last hit: at health 0 the code goes on to ShowHit() even
    // if TryBeginHit() refuses.
    if (!TryBeginHit() && element.Health() > 0) {
        if (!IsOfFireball(damage)) StateBasedCellObjectView::PlayHitSound(Health());
        return UpdateLook();
    }
    ShowHit(damage);
}

Vector3 BankGuardView::NextPieceOffset() const { return key ? key->Position() - Object().Position() : Vector3(); }

void BankGuardView::OnInit() {
    StateBasedCellObjectView::OnInit();
    nextDamage = Time();
    CellOffset corner;
    // Finds the farthest cell of the element in each direction. Offsets (1, 0), (0, 1) and (1, 1)
    // give the corner (1, 1), which is an element of 2 x 2 cells.
    for (const CellOffset part : Observer().SlavesOffsets())
        corner = {std::max(corner.X, part.X), std::max(corner.Y, part.Y)};
    const auto* guard = dynamic_cast<const IBankGuard*>(&Observer());
    // The cast is to a reference and throws if the observed object has no IFireballOffset, so each
    // object shown by this view needs one.
    const int offset = dynamic_cast<const IFireballOffset&>(Observer()).Offset();
    if (guard && offset > 0) --corner.Y; // the element only reaches into the top row
    const Vector3 size(static_cast<float>(corner.X), static_cast<float>(corner.Y));
    const float lifted = static_cast<float>(offset) * 0.05f;
    // Centres the picture over the cells. A corner of (1, 1) gives (0.5, 0.5), and an offset of 2
    // lifts it by a further 0.1.
    Body().Object().Parent()->SetLocalPosition({size.x / 2, size.y / 2 + lifted, 0});
    if (isStretched) Body().size = {size.x + 1, 1};
    if (stand) stand->size.x = size.x + 1;

    if (key) key->SetActive(guard && guard->IsNeedCollect());
    const IBankElement* element = Element();
    if (!element || !healthBar) return;
    healthBar->Begin(element->Health());
    events += element->DamageApplied.Subscribe([this](const Damage& damage) { OnHit(damage); });
    // A guard that goes with the vault has had no last hit to show, so one is made up here.
    events += element->Died.Subscribe([this] {
        healthBar->Show(0);
        if (GoesWithVault()) ShowHit(Damage(0, DamageType::Custom, 1));
    });
}

// --- vault

void BankView::Describe(Base::Fields& f) {
    BankGuardView::Describe(f);
    FIELDS(f, keyhole, keys, keyNumber, opened, wreck, boardShake);
}

const IBankCellObject& BankView::Bank() const { return static_cast<const IBankCellObject&>(Observer()); }

// `isLocked` is what the view shows, not what the rules say. Until Open() clears it, the vault
// keeps the locked grade.
int BankView::Health() const { return Bank().Health() < 1 ? 0 : isLocked ? 3 : 2; }

void BankView::OnInit() {
    // Must be set before the base class starts, because Health() reads it to choose the grade.
    isLocked = Bank().IsLock();
    BankGuardView::OnInit();
    keysInFlight = 0;
    events += Bank().Opened.Subscribe([this] { Open(); }); // the look must change when the vault can be hit
    events += Bank().Damaged.Subscribe([this] {
        if (TryBeginHit()) Play(CurrentGrade().damage);
    });
    events += Bank().FlyCoinStarted.Subscribe([this](DeltaTime delay) {
        ActionScheduler.AddAction("coins", delay, [this] {
            PlayOwn("Activate");
            Play(GradeOf(0).damage); // the wreck shakes, then settles
            Art().LaunchAnimation(AnimationMode::SetNextTrack, GradeOf(0).die);
        });
    });
    ShowKeys();
}

void BankView::Open() {
    // Clears the flag and tests its old value in one step, so a second Opened event does nothing.
    if (!std::exchange(isLocked, false)) return;
    ShowKeys();
    // Fetched before UpdateLook(), so that the change of look has no influence on which clip is
    // chosen.
    const MeshAnimation& chainsFall = CurrentGrade().die;
    UpdateLook();
    PlayUnlessHit(chainsFall);
    PlayOwn("Open");
    PlayVFX(opened, keyhole.Get());
}

void BankView::ShowKeys() {
    keys->SetActive(isLocked);
    // Keys still in flight are not shown yet: with KeyCount() 5, two in flight and KeyMax() 4, the
    // text is "3/4".
    const int keyCount = std::min(Bank().KeyCount() - keysInFlight, Bank().KeyMax()); // may exceed KeyMax()
    keyNumber->SetText(std::to_string(keyCount) + "/" + std::to_string(Bank().KeyMax()));
}

void BankView::SetAnimationDuration(const IEntityData&, DeltaTime duration) {
    ++keysInFlight;
    // The key count in the name tells apart keys that fly at the same time.
    ActionScheduler.AddAction("key" + std::to_string(Bank().KeyCount()), duration, [this] { TakeKey(); });
}

void BankView::TakeKey() {
    --keysInFlight;
    ShowKeys();
    Play(CurrentGrade().tap);
    PlayOwn("Collect");
    // The rules may have all keys while some are still flying. Waiting for `keysInFlight` to reach
    // 0 keeps the vault from opening before the last key is seen to arrive.
    if (Bank().KeyCount() >= Bank().KeyMax() && !keysInFlight)
        Context().GameController().Action(std::make_shared<OpenBankCommand>(Bank().Id()));
}

MeshAnimation BankView::DamageAnimation() const {
    // The end plays the `die` clip of the grade that was on show, if it has one, and otherwise the
    // usual damage clip.
    const MeshAnimation& lastClip = GradeOf(ShownHealth()).die;
    return IsEnding() && !lastClip.clipName.empty() ? lastClip : BankGuardView::DamageAnimation();
}

void BankView::FatalDamageReceived() {
    // The base class is not called, so that the view stays on the board as a wreck for the coins
    // to come out of.
    ShowLook(GradeOf(0));
    Sorter.SetActiveOn2(0); // in front of pieces that fall into its cells, but behind its coins
    PlayVFX(wreck, keyhole.Get());
    ShakeBoard(boardShake);
}

} // namespace Puzzle::Match3
