/*
 * Implements receivers and the two by two artifact that they collect. Damage raises the artifact's
 * grade up to one below the maximum, which means uncovered. Both a hit and a change of cell then
 * lead to TryCollect(), because either can be the last condition to be met. Collection sets the
 * maximum grade and starts a timer, and only this grade lets Die() take effect. The rest is editor
 * support: tools that place these objects and a check of the level.
 */
#include "match3/rules/mechanisms/Artifacts.h"

#include "match3/rules/elements/Slave.h"
#include "match3/rules/movement/GravityFlow.h"
#include "match3/rules/movement/Mass.h"
#include "match3/rules/movement/Move.h"
#include "puzzle/game/StateDigest.h"
#include "puzzle/tools/ObjectControls.h"

#include <algorithm>

namespace Puzzle::Match3 {

// Receivers

Direction IArtifactReceiverCellObject::Direction() const {
    // Gives None while the receiver is in no cell, or in a cell without gravity flow.
    const auto* flow = Owner() ? Owner()->GetComponent<IGravityFlowCellComponent>() : nullptr;
    return flow ? flow->Direction() : Match3::Direction::None;
}

int IArtifactReceiverCellObject::CountOn(const Board& board) {
    return static_cast<int>(std::ranges::count_if(board.AllCells(), [](const Cell& cell) { return IsIn(&cell); }));
}

namespace {

/// Editor tool: places receivers in all cells from which pieces would fall into a hole or off the board.
class ReceiversAtEnds : public IGlobalActions {
public:
    explicit ReceiversAtEnds(std::shared_ptr<ICellObjectActions> receiverTool)
        : receiverTool(std::move(receiverTool)) {}

    bool SetActive(Game&, bool) override { return true; }

    void OnClick(Game& game) override {
        for (Cell& cell : game.Board().AllCells()) {
            const auto* flow = cell.GetComponent<IGravityFlowCellComponent>();
            if (!flow) continue;
            // The neighbour in the direction of flow decides. With gravity pointing down, a cell
            // in row 0 has no neighbour there, so it gets a receiver. Cells without a flow
            // component are skipped.
            const Cell* next = game.Board().GetCell(GetAdjacent(cell.Position(), flow->Direction()));
            if (!next || !next->IsActive()) receiverTool->Increment(cell);
        }
    }

private:
    const std::shared_ptr<ICellObjectActions> receiverTool;
};

} // namespace

std::vector<FeatureControl> ArtifactReceiverCellObjectFeature::GetEditorControls(Game&) const {
    // Both controls share this tool, so the automatic placement creates the same receivers as a
    // click on a single cell.
    const auto receiverTool = std::make_shared<OnOffCellObjectFeatureControl>(
        EntityType(), std::make_shared<ArtifactReceiverCellObjectData>(), "Приёмник артифакта");
    return {FeatureControl({Id(), 0}, receiverTool),
            FeatureControl({Id(), 1}, "Автоматический спавн Приемника Артифактов", nullptr,
                           std::make_shared<ReceiversAtEnds>(receiverTool))};
}

// The large artifact

void Artifact2x2CellObjectData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    s.AddAny(MaxHealth);
    // Older records go on with a list of offsets. It has to be read, though its content is
    // dropped, or whatever follows in the stream would be read from the wrong place.
    if (s.Version() >= 1) return;
    std::vector<CellOffset> dropped;
    s.AddAny(dropped);
}

IArtifact2x2CellObject::IArtifact2x2CellObject(const Origin& origin, const Artifact2x2CellObjectFeature& feature)
    : Element(origin), releaseTime(feature.ReleaseTime) {
    auto* health = Add<IHealthCellObjectComponent>(
        Data().MaxHealth, WithoutSourceDuplicationDamageApplicator(DamageType::Explosion | DamageType::MatchSibling));
    Add<IMassCellObjectComponent>(true);
    Add<IMoveCellObjectComponent>();
    seekerTarget = Add<IRichSeekerTargetCellObjectComponent>();
    RefuseUpperLayers();
    // True once the artifact is uncovered, when another hit can't raise the grade any more.
    RefuseUselessHammer([this](CellOffset) { return grade >= MaxGrade() - 1; });
    connections +=
        health->DamageApplied.Subscribe([this](const auto&, const Damage& damage) { Uncover(damage.Value); });
}

void IArtifact2x2CellObject::OnPreInit() {
    Element::OnPreInit();
    MakeMaster(TwoByTwo, std::make_shared<SlaveCellObjectData>(0, /*lockGravity*/ false));
}

void IArtifact2x2CellObject::OnChangeOwner(Cell* oldOwner, Cell* newOwner) {
    Element::OnChangeOwner(oldOwner, newOwner);
    // This also runs whenever the artifact moves to another cell, which is how its arrival on
    // receivers is noticed. There is nothing to do when it leaves the board, and in the editor it
    // must not be collected.
    if (!newOwner || game.IsEditorMode()) return;
    seekerTarget->BeginWithLastLayer(RichSeekerLayerValidator::ForHealth(*GetComponent<IHealthCellObjectComponent>()));
    // Has to follow the setup of the layers, as the grade may be above 0 by the time the artifact
    // moves.
    seekerTarget->SetLayer(grade);
    TryCollect();
}

void IArtifact2x2CellObject::Uncover(int steps) {
    seekerTarget->ShowNextLayer(); // SetGrade() replaces this layer, unless the artifact is uncovered already
    // A hit counts as at least one step, and the steps stop at the uncovered grade. With a maximum
    // of 6, grade 3 and damage 4, min(4, 2) gives two steps, to grades 4 and 5. Listeners get a
    // signal for each step. After collection the limit is -1 and the loop doesn't run.
    for (int remaining = std::min(std::max(steps, 1), MaxGrade() - 1 - grade); remaining > 0; --remaining)
        SetGrade(grade + 1);
    TryCollect();
}

void IArtifact2x2CellObject::SetGrade(int newGrade) {
    // The new grade is stored before the signal, so listeners that call Grade() already see it.
    const int old = std::exchange(grade, newGrade);
    seekerTarget->SetLayer(grade);
    OnGradeChanged.Raise(grade, old);
}

void IArtifact2x2CellObject::TryCollect() {
    // The exact comparison also keeps a collected artifact from starting a second timer, since its
    // grade is then the maximum. With a MaxHealth of 1, the artifact counts as uncovered from the
    // start.
    if (grade != MaxGrade() - 1 || !Owner()) return;
    // The artifact's own cell is the lower left one, so these offsets are its two lower cells.
    for (const int x : {0, 1})
        if (!IArtifactReceiverCellObject::IsIn(game.Board().GetCell(Owner()->Position() + CellOffset{x, 0}))) return;
    SetGrade(MaxGrade());
    After(releaseTime.Value(), "die", [this] { Die(); });
}

void IArtifact2x2CellObject::Die() {
    // Requests to die are ignored until TryCollect() has set the maximum grade.
    if (grade == MaxGrade()) Element::Die();
}

void IArtifact2x2CellObject::AddState(StateDigest& digest) const { digest.Add(grade); }

std::vector<std::shared_ptr<ICellObjectActions>> Artifact2x2CellObjectFeature::GetEditorActions(Game&) const {
    return {MasterTool(EntityType(), std::make_shared<Artifact2x2CellObjectData>(MaxHealth), "Артефакт 2x2")};
}

void Artifact2x2CellObjectFeature::CheckObjectState(const IArtifact2x2CellObject& artifact,
                                                    ProblemList& reporter) const {
    // Counts the receivers of the whole board, which is the owner of the artifact's cell.
    if (IArtifactReceiverCellObject::CountOn(artifact.Owner()->Owner()) < 2)
        reporter.Error("It is necessary at least 2 artifact receivers for Artifact2x2 on board");
}

} // namespace Puzzle::Match3
