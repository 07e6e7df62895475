/*
 * Runs the colour lightning from a swap or a hit to its release. A swap reaches OnMerged(), which
 * remembers the partner and later calls Die(); a hit leads to OnDie() directly. ChooseChips() then
 * collects the pieces of one colour, and a chain of delayed calls works through them:
 * InfectNextChip() takes one per interval, AwaitReplacements() waits for late replacements,
 * DamageChips() hits the rest, and SetOff() fires the new special pieces. Two merged lightnings
 * blow up the board instead. The locks are shared with other pieces and the board, and OnRelease()
 * frees those still held.
 */
#include "match3/rules/pieces/ColorLightning.h"

#include "match3/rules/board/Chip.h"
#include "match3/rules/elements/ColorComponent.h"
#include "match3/rules/elements/EditorCommands.h"
#include "match3/rules/elements/Fusion.h"
#include "match3/rules/elements/Parameters.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/objectives/ColorCounter.h"
#include "match3/rules/pieces/Bomb.h"
#include "match3/rules/pieces/Rocket.h"
#include "match3/rules/pieces/Seeker.h"
#include "match3/rules/playing/UserInputLock.h"
#include "puzzle/game/StateDigest.h"

#include <algorithm>

namespace Puzzle::Match3 {

namespace {

/// Movement that goes nowhere. It only sets the piece's MoveCause, which tells views that the lightning holds the
/// piece. It ends at once, so that the piece is at rest even if it outlives the lightning.
class StandStill final : public Trajectory {
    bool OnUpdate(DeltaTime) override { return false; }
};

bool IsOfType(const ICellObject& object, std::string_view kind) { return object.TypeId().Id == kind; }

/// Whether an element that covers several cells lies on top. It can't make room for a special piece in one of them.
bool IsUnderLargeElement(const Cell& cell) {
    const ICellObject* top = cell.FindTopObject();
    return top && top->BehaviourType() != CellObjectBehaviour::Single;
}

} // namespace

IColorLightningCellObject::IColorLightningCellObject(const Origin& origin,
                                                     const ColorLightningCellObjectFeature& feature)
    : SpecialPiece(origin), feature(feature), explosion(*Add<IExplosionComponent>()),
      processLock(std::make_shared<ReleasableLock>()), infectLock(std::make_shared<ReleasableLock>()),
      inputLock(std::make_shared<ReleasableLock>()) {
    Add<IMassCellObjectComponent>();
    Add<IMoveCellObjectComponent>();
    auto* health = Add<IHealthCellObjectComponent>(
        1, DefaultDamageApplicator(DamageType::Explosion | DamageType::DoubleTap, {false, false}));
    // Ignores hits while the board has no coloured pieces, since there would be nothing to destroy.
    health->LockStack.AddLock(std::make_shared<PredicateLock>([this] { return colors && colors->IsEmpty(); }));
    auto* fusion = Add<IFusionCellObjectComponent>();
    // The special pieces are recognised by type. Any other piece needs a colour component, from
    // which OnMerged() takes `pairColor`.
    fusion->SetFuseCriteria([](const ICellObject& other) {
        return IsOfType(other, ColorLightningCellObjectData::Name) ||
               IsOfType(other, ColorlessSeekerCellObjectData::Name) ||
               IsOfType(other, ColorlessBombCellObjectData::Name) ||
               IsOfType(other, ColorlessRocketCellObjectData::Name) || other.GetComponent<IColorCellObjectComponent>();
    });
    Add<IRichSeekerTargetCellObjectComponent>();
    connections +=
        fusion->Merged.Subscribe([this](ICellObject& other, bool isFirstRole) { OnMerged(other, isFirstRole); });
}

void IColorLightningCellObject::OnInit() {
    SpecialPiece::OnInit();
    // The health lock from the constructor exists before this line has run, which is why it tests
    // `colors` for null.
    colors = game.Board().GetComponent<IColorCounterBoardComponent>();
}

// False if a hit set the lightning off without a swap, because `pairData` is null then.
bool IColorLightningCellObject::IsFusionBonus() const {
    return pairData && std::ranges::any_of(feature.BonusEntityTypeIdArray,
                                           [&](auto& kind) { return kind.Id == pairData->TypeId(); });
}

void IColorLightningCellObject::OnViewSpawned(const std::function<void()>& playVoice) const {
    constexpr DeltaTime CooldownDuration(5000);
    auto* cooldown = game.Board().GetComponent<IColorLightningSpawnVoiceCooldownBoardComponent>();
    // Lightnings that appear during the cooldown stay silent, as does one that another object
    // covers.
    if (!cooldown || cooldown->isCooldownActive() || !Owner() || Owner()->FindTopObject() != this) return;
    cooldown->StartCooldown(CooldownDuration);
    playVoice();
}

// --- swap with another piece

void IColorLightningCellObject::OnMerged(ICellObject& other, bool isFirstRole) {
    // Only the first partner counts. A later merge would change the pair in the middle of the
    // process.
    if (pair) return;
    pair = &other;
    // Shared ownership keeps the record available for CreateInfectBooster(), which builds pieces
    // from it much later.
    pairData = std::dynamic_pointer_cast<const ICellObjectData>(other.ShareData());
    if (const auto* color = other.GetComponent<IColorCellObjectComponent>()) pairColor = color->Color();
    HoldTurn();
    HoldBoard();
    GetComponent<IMoveCellObjectComponent>()->AddLock(processLock); // can't be moved any more

    DeltaTime wait = (pairColor ? feature.Swap : feature.Merge).Value();
    // Two lightnings skip the usual wait and start on the next tick. The player's input stays
    // locked until this lightning is released.
    if (IsOfType(other, ColorLightningCellObjectData::Name)) {
        wait = NextTick;
        game.Board().GetComponent<IUserInputLockBoardComponent>()->AddLock(inputLock);
    }
    // A coloured partner is held where it is and changes places only in EndSwap(). Other partners
    // change places right away.
    if (pairColor) {
        auto* move = other.GetComponent<IMoveCellObjectComponent>();
        move->AddLock(processLock);
        move->StartMove(ColorLightningCellObjectFeature::MoveCause, std::make_unique<StandStill>());
    } else {
        // Only one side may do the exchange. If both partners are lightnings, a second exchange
        // would undo the first.
        if (isFirstRole) ExchangeWithPair();
        // The extra tick covers the one that EndSwap() waits before the lightning goes off, so
        // that neither cell falls in between.
        for (Cell* cell : {Owner(), other.Owner()}) LockGravity(cell, wait + NextTick);
    }
    After(wait, "Swap", [this, isFirstRole] { EndSwap(isFirstRole); });
}

void IColorLightningCellObject::ExchangeWithPair() {
    // Either piece may have lost its cell during the wait. Then both stay as they are.
    if (pair->Owner() && Owner() && !pair->IsReleased()) Cell::Swap(*this, *pair);
}

/// Starts the lightning after the swap, unless a hit has started it in the meantime.
void IColorLightningCellObject::EndSwap(bool isFirstRole) {
    if (IsDead()) return;
    if (pairColor) ExchangeWithPair();
    After(NextTick, "Go off", [this, isFirstRole] {
        if (IsDead()) return;
        // Of two lightnings, the first only raises the signal and leaves. The other one dies and
        // blows up the board, so there is a single explosion.
        if (isFirstRole && IsOfType(*pair, ColorLightningCellObjectData::Name)) {
            DoubleLightingInfected.Raise();
            Release();
        } else {
            Die();
        }
    });
}

// --- choice of the chips

Color IColorLightningCellObject::GetSelectedColor() { return pairColor ? *pairColor : GetMostColor(); }

int IColorLightningCellObject::CountVisible(Match3::Color color) const {
    return static_cast<int>(std::ranges::count_if(colors->GetObjectsWithColor(color),
                                                  [](const ICellObject* chip) { return !IsHiddenObject(chip); }));
}

// Picks the colour with the most visible pieces, and prefers colours that aren't locked, for
// example by another lightning. With 5 red, 7 blue and 7 green pieces and blue locked, the
// candidates are red and green, and green wins. If all visible colours are locked, the locks are
// ignored.
Color IColorLightningCellObject::GetMostColor() {
    struct Candidate {
        Match3::Color Color;
        int Count;
    };
    std::vector<Candidate> visibleColors, unlockedColors;
    for (const Match3::Color color : colors->AllColors())
        if (const int count = CountVisible(color)) {
            visibleColors.push_back({color, count});
            if (!colors->IsColorLocked(color)) unlockedColors.push_back(visibleColors.back());
        }
    std::vector<Candidate>& candidates = unlockedColors.empty() ? visibleColors : unlockedColors;
    // No piece is visible here, so the fallback only has to be a valid colour.
    if (candidates.empty()) return ColorEnum::Red;
    const int maxCount = std::ranges::max(candidates, {}, &Candidate::Count).Count;
    std::erase_if(candidates, [&](const Candidate& candidate) { return candidate.Count < maxCount; });
    // The cast to an unsigned type keeps the index in range even for a negative random number. A
    // number is drawn even for a single candidate, so the count of draws doesn't depend on ties.
    return candidates[static_cast<std::size_t>(game.GetRandom()) % candidates.size()].Color;
}

auto IColorLightningCellObject::GetChips(Match3::Color color) const -> Pieces {
    Pieces found = colors->GetObjectsWithColor(color);
    // Pieces without a cell must go first, since the sort reads their positions.
    std::erase_if(found, [](const ICellObject* chip) { return !chip->Owner() || IsHiddenObject(chip); });
    // Nearest chips come first. The stable sort keeps the counter's order for equal distances, so
    // that the result is repeatable.
    std::ranges::stable_sort(
        found, {}, [&](const ICellObject* chip) { return (chip->Owner()->Position() - Owner()->Position()).Length(); });
    return found;
}

// --- destruction of the chips

void IColorLightningCellObject::OnDie() {
    constexpr DeltaTime RetryDelay(150);
    HoldBoard();
    ChooseChips();
    // After a swap with another special piece, waits a moment if there are no chips of the colour yet.
    if (IsFusionBonus() && chips.empty())
        After(RetryDelay, "Process", [this] {
            ChooseChips();
            StartProcess();
        });
    else
        StartProcess();
}

// Can run twice, because OnDie() may try again. It therefore replaces the old choice, and the
// second run may also settle on another colour.
void IColorLightningCellObject::ChooseChips() {
    processColor = GetSelectedColor();
    const Pieces found = GetChips(*processColor);
    chips.assign(found.begin(), found.end());
}

void IColorLightningCellObject::StartProcess() {
    processStart = game.CurrentTime();
    colors->LockColor(*processColor, processLock);
    // All chosen chips are locked before the first one is infected, since their turns come one
    // interval after another.
    for (ICellObject* chip : chips) chip->GetComponent<IColorCellObjectComponent>()->LockStack.TryAddLock(processLock);
    BeforeStart.Raise();
    LockGravity(Owner(), processLock);
    // Tested before `chips`: two lightnings hit the whole board, whether or not chips were found.
    if (pair && IsOfType(*pair, ColorLightningCellObjectData::Name))
        BlowUpBoard();
    else if (chips.empty())
        After(NextTick, "Process", [this] { FinishWithoutChips(); });
    else
        After(feature.Before.Value(), "Process", [this] { InfectNextChip(); });
}

void IColorLightningCellObject::BlowUpBoard() {
    const Offsets2D wholeBoard = Offsets2D::FromRadiusSquare(400);
    explosion.Launch({.Pattern = wholeBoard,
                      .Delay = feature.DoubleExplodeDelay.Value(),
                      .TimePerCell = feature.DoubleExplodeInterval.Value(),
                      .ReleaseDelay = feature.DoubleAfter.Value(),
                      .CustomData = game.Make<DefaultCustomData>(this),
                      .Shake = {wholeBoard,
                                feature.DoubleShakeDelay.Value(),
                                feature.DoubleShakeInterval.Value(),
                                {ColorLightningCellObjectData::Name},
                                40}});
    // Frees the colour and the chips that StartProcess() has locked, as the explosion doesn't take
    // them one by one.
    processLock->Release();
    // A lambda can't name itself, so a small functor passes a copy of itself to After() and looks
    // again each tick until the explosion is done.
    struct ReleaseWhenDone {
        IColorLightningCellObject* self;
        void operator()() const {
            if (!self->explosion.IsDone()) return self->After(NextTick, "Process", *this);
            self->BeforeEnd.Raise();
            self->EndInfect.Raise();
            self->Release();
        }
    };
    After(NextTick, "Process", ReleaseWhenDone{this});
}

void IColorLightningCellObject::FinishWithoutChips() {
    // A swap with a listed special piece still has an effect without chips: one such piece goes
    // off in the lightning's own cell. It is attached before it dies, so that it has a cell to act
    // from.
    if (IsFusionBonus()) {
        ICellObject& piece = CreateInfectBooster(0);
        Owner()->Attach(piece);
        piece.Die();
    }
    BeforeEnd.Raise();
    Release();
}

void IColorLightningCellObject::InfectNextChip() {
    if (chips.empty()) {
        EndInfect.Raise();
        return AwaitReplacements();
    }
    ICellObject& chip = *chips.front();
    chips.pop_front();
    Infect(chip, chipIndex++);
    // The board is searched again only when the queue runs dry. Pieces that accept the lock join
    // the queue, and the process goes on with them.
    if (chips.empty()) // more may have appeared since
        for (ICellObject* newChip : GetChips(*processColor))
            if (newChip->GetComponent<IColorCellObjectComponent>()->LockStack.TryAddLock(processLock))
                chips.push_back(newChip);
    After(feature.Interval.Value(), "Process", [this] { InfectNextChip(); });
}

void IColorLightningCellObject::Infect(ICellObject& chip, int index) {
    Cell* cell = chip.Owner();
    // A chip that has lost its cell since it was chosen is skipped, though its index is used up.
    if (!cell) return;
    // A chip that is also the swap partner got this lock in OnMerged().
    if (auto* move = chip.GetComponent<IMoveCellObjectComponent>(); move && &chip != pair) move->AddLock(processLock);
    BeforeInfect.Raise(chip);
    // Chips that can't be replaced stay in place until DamageChips() hits them.
    if (!CanReplace(chip)) return damaged.push_back(&chip);
    ++pendingReplacements;
    After(feature.ReplaceBefore.Value(), "Replace" + std::to_string(index), [this, &chip, cell, index] {
        // Must count down even if the chip has lost its cell, or AwaitReplacements() would wait
        // forever.
        --pendingReplacements;
        if (chip.Owner()) Replace(chip, *cell, index);
    });
}

// Both sides have to agree: the partner must be marked as a source of replacement and the chip as
// a target. After a plain hit there is no partner, so chips are damaged instead. The chip must
// have a cell, which Infect() checks first.
bool IColorLightningCellObject::CanReplace(const ICellObject& chip) const {
    if (!pairData || IsUnderLargeElement(*chip.Owner())) return false;
    for (const ICellObject* object : chip.Owner()->Objects()) {
        const auto* layers = object->TryGetParameter<LayerFeatureParameter>();
        if (layers && layers->HasLayer(LayerType::Protection)) return false;
    }
    const auto* source = pair->TryGetParameter<BoosterReplacementFeatureParameter>();
    const auto* target = chip.TryGetParameter<BoosterReplacementFeatureParameter>();
    return source && source->SourceOfReplacement && target && target->TargetForReplacement;
}

void IColorLightningCellObject::Replace(ICellObject& chip, Cell& cell, int index) {
    if (IsUnderLargeElement(cell)) return damaged.push_back(&chip); // the element has appeared since CanReplace()
    ICellObject& piece = CreateInfectBooster(index);
    // The top object with health makes room for the new piece. It needn't be the chip itself.
    if (ICellObject* top = cell.FindTopObject<IHealthCellObjectComponent>()) top->Die();
    // Uses `infectLock`, not `processLock`, because the new pieces must stay in place after
    // DamageChips() has released the latter.
    LockGravity(&cell, infectLock);
    cell.Attach(piece);
    newPieces.push_back(&piece);
    AfterInfect.Raise(piece, chip);
}

/// Creates a special piece like the one that the lightning was swapped with. Rockets are horizontal and vertical in
/// turn.
ICellObject& IColorLightningCellObject::CreateInfectBooster(int index) {
    ICellObject* piece = nullptr;
    // The start time decides which direction comes first. With a start at 1001, the indices 0, 1
    // and 2 give 1, 0 and 1.
    if (dynamic_cast<const ColorlessRocketCellObjectData*>(pairData.get()))
        piece = game.Factory().Build(ColorlessRocketCellObjectData((index + processStart.Milliseconds) % 2));
    else
        piece = game.Factory().Build(*pairData);
    // A bomb needs no separate HoldTurn() here, since SetLightingSpawn() already calls it. Pieces
    // in the last branch must be special pieces, or the reference cast throws.
    if (auto* seeker = dynamic_cast<IColorlessSeekerCellObject*>(piece))
        seeker->SetLightingDieMode();
    else if (auto* bomb = dynamic_cast<IColorlessBombCellObject*>(piece))
        bomb->SetLightingSpawn();
    else
        dynamic_cast<ISpecialPiece&>(*piece).HoldTurn();
    return *piece;
}

void IColorLightningCellObject::AwaitReplacements() {
    // Replacements can outlast the queue. With an interval of 100 and a replacement delay of 300,
    // the queue is found empty 100 after the last chip, and the wait goes on for another 200.
    if (pendingReplacements)
        After(NextTick, "Process", [this] { AwaitReplacements(); });
    else
        After(feature.After.Value(), "Process", [this] { DamageChips(); });
}

void IColorLightningCellObject::DamageChips() {
    BeforeEnd.Raise();
    const IDamageCustomData* lightningMark = game.Make<ColorLightningDamageCustomData>();
    Cell& ownCell = *Owner();
    Hit(&ownCell, Damage(game, DamageType::Explosion, 1,
                         pairData && pairData->TypeId() == ChipCellObjectData::Name
                             ? lightningMark
                             : game.Make<ColorLightningStopPropagationCustomDamageCustomData>()));
    // If any chip was replaced, the lightning's cell gets a piece too. The index carries on from
    // the others: after three new pieces, with indices 0 to 2, it is 3.
    if (!newPieces.empty()) {
        ICellObject& lastPiece = CreateInfectBooster(static_cast<int>(newPieces.size()));
        ownCell.Attach(lastPiece);
        LockGravity(&ownCell, infectLock);
        newPieces.push_back(&lastPiece);
    }

    std::vector<Cell*> cleared;
    for (ICellObject* chip : damaged) {
        // The cell is read before the hit, because a chip that dies may no longer have an owner
        // afterwards.
        Cell* cell = chip->IsDead() ? nullptr : chip->Owner();
        if (!cell) continue;
        Hit(cell, Damage(game, DamageType::Explosion, 1, lightningMark));
        // Only cells whose chip died affect their neighbours. A chip that survives the hit doesn't
        // count.
        if (chip->IsDead()) cleared.push_back(cell);
    }
    cleared.push_back(&ownCell);
    const IDamageCustomData* siblingMark = game.Make<MultipleWithSameIdDamageCustomData>();
    // Neighbours are hit as if a match of the processed colour had happened beside them, so
    // elements bound to a colour can react. All these hits share one mark object, even where two
    // cleared cells have the same neighbour.
    for (const Cell* cell : cleared)
        for (const Direction side : SingleDirections)
            Hit(game.Board().GetCell(GetAdjacent(cell->Position(), side)),
                Damage(game, DamageType::MatchSibling, 1, siblingMark, {.Color = *processColor}));

    processLock->Release();
    if (pairColor) LockGravity(&ownCell, feature.AfterGravityLock.Value());
    // Sorts by Y in descending order: rows 2, 5 and 3 become 5, 3 and 2. A piece that has lost its
    // cell counts as row 0.
    std::ranges::stable_sort(newPieces, std::greater(), [](const ICellObject* piece) {
        return piece->Owner() ? piece->Owner()->Position().Y : 0;
    });
    SetOff(newPieces, Damage::GenerateDamageId(game), *game.Make<DamageOnceAoeDamageContext>());
}

/// Sets off the new special pieces: bombs all at once, others one after the other.
void IColorLightningCellObject::SetOff(Pieces pieces, std::int32_t damageId, DamageOnceAoeDamageContext& context) {
    while (!pieces.empty()) {
        ICellObject& piece = *pieces.front();
        pieces.erase(pieces.begin());
        auto* bomb = dynamic_cast<IColorlessBombCellObject*>(&piece);
        // Must come before Die(), because the bomb's OnDie() copies the id and the context into
        // its blast.
        if (bomb) bomb->ShareDamage(damageId, context);
        if (!piece.IsReleased()) piece.Die();
        // The remaining pieces move into the delayed call, while the context is held by reference,
        // so it must live until the last piece has gone off.
        if (!bomb)
            return After(feature.Interval.Value(), "Process",
                         [this, pieces = std::move(pieces), damageId, &context] { SetOff(pieces, damageId, context); });
    }
    // Reached only with an empty list, so `infectLock` holds the cells until the last piece has
    // been set off.
    Release();
}

void IColorLightningCellObject::OnRelease() {
    // `infectLock` and `inputLock` are released only here. `processLock` may have been released
    // before, so a second release must do no harm.
    for (auto& lock : {processLock, infectLock, inputLock}) lock->Release();
    SpecialPiece::OnRelease();
}

// Records progress as counts. Addresses of pieces would differ from run to run, even between equal
// games.
void IColorLightningCellObject::AddState(StateDigest& digest) const {
    digest.Add(chips.size());
    digest.Add(damaged.size());
    digest.Add(newPieces.size());
    digest.Add(chipIndex);
}

void ColorLightningCellObjectFeature::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    CellObjectFeature::Serialize(s);
    // Reader and writer share these lists, so the order of the times is part of the stored format.
    s.AddAny(Swap, Merge, Before, Interval, After, ReplaceBefore, AfterGravityLock);
    s.AddAny(DoubleExplodeDelay, DoubleExplodeInterval, DoubleShakeDelay, DoubleShakeInterval, DoubleAfter);
}

std::vector<std::shared_ptr<ICellObjectActions>> ColorLightningCellObjectFeature::GetEditorActions(Game&) const {
    return {std::make_shared<BonusOnOffCellObjectFeatureControl>(
        EntityType(), std::make_shared<ColorLightningCellObjectData>(), "Радужный куб", BonusEntityTypeIdArray)};
}

} // namespace Puzzle::Match3
