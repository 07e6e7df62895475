/*
 * Turns pieces that are destroyed, created or struck by lightnings into signals and notification
 * objects. RegisterEventObject() fills the patterns, and without them nothing is counted. The
 * board's signals, connected in OnInit(), then collect gains and matches, and Tick() merges the
 * gains of each match into one notification. Points of a duel bypass this queue: the signals of
 * each lightning show them at once and raise PvpAffectedObject.
 */
#include "match3/rules/events/EventNotification.h"

#include "base/Find.h"
#include "match3/rules/finish/LevelFinishSequence.h"
#include "match3/rules/matching/Match.h"
#include "match3/rules/objectives/LevelObjectives.h"
#include "match3/rules/objectives/LevelSettings.h"
#include "match3/rules/objectives/Objective.h"
#include "match3/rules/pieces/ColorLightning.h"
#include "match3/rules/playing/GameState.h"
#include "puzzle/game/StateDigest.h"

#include <algorithm>
#include <map>
#include <utility>

namespace Puzzle::Match3 {

namespace {

constexpr int pointsPerRemainingMove = 5;

} // namespace

// The object must be built before the cell can be asked whether it accepts it. A refused object is
// released here, so the caller gets either an attached object or null, and has nothing to clean
// up.
ICellObject* PlaceNotification(Cell& cell, const ICellObjectData& notification) {
    ICellObject* object = cell.Game().Factory().Build(notification);
    if (object && cell.CanAttach(*object)) {
        cell.Attach(*object);
        return object;
    }
    if (object) object->Release();
    return nullptr;
}

// The serializer gets a non-const pointer to the same record. The field takes it back only when
// reading, because only then can it point to another record.
void EventNotificationCellObjectData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    auto stored = std::const_pointer_cast<ICellObjectData>(EventObjectData);
    s.AddAny(stored, Count);
    if (!s.IsWriter()) EventObjectData = stored;
}

void IPvpEventNotificationCellObject::AddPoints(int points) {
    Data().Count += points;
    CountUpdated.Raise();
}

void IEventNotificationBoardComponent::OnInit() {
    BoardComponent::OnInit();
    Board& board = *Owner();
    connections += board.CellObjectDestroyed.Subscribe([this](ICellObject& object) { Count(destroyed, object); });
    connections += board.CellObjectAdded.Subscribe([this](ICellObject& object) {
        Count(created, object);
        SubscribeToLightning(object);
    });
    connections += board.GetComponent<MatchBoardComponent>()->Matched.Subscribe([this](const auto& cells) {
        // Without a pattern for destroyed or created pieces there can be no gain to group, so the
        // match isn't stored.
        if (!destroyed.empty() || !created.empty()) matches.push_back(cells);
    });
    // Raises the points of all remaining moves as one sum: 3 moves give 5 * 3 = 15. The handler of
    // ReplaceObjectFinished below only shows 5 points for each piece and must not raise the signal
    // too, or they would count twice.
    connections += board.GetComponent<IGameStateBoardComponent>()->Win.Subscribe([this](auto) {
        const auto* moves = Owner()->GetComponent<ILevelObjectivesBoardComponent>()->UserActionObjective();
        if (!lightnings.empty() && moves && moves->Progress() > 0)
            PvpAffectedObject.Raise(pointsPerRemainingMove * moves->Progress());
    });
    const auto& finish = *board.GetComponent<ILevelFinishSequenceBoardComponent>();
    connections += finish.ReplaceObjectFinished.Subscribe([this](const ICellObject& piece) {
        if (!lightnings.empty())
            ShowPoints(piece.Owner(), pointsPerRemainingMove, true); // counted at the victory already
    });
}

void IEventNotificationBoardComponent::RegisterEventObject(EventNotificationType type,
                                                           std::shared_ptr<const ICellObjectData> data) {
    using enum EventNotificationType;
    Patterns* patterns = nullptr;
    switch (type) {
    case None: break;
    case Destroyed: patterns = &destroyed; break;
    case Created: patterns = &created; break;
    case Pvp: patterns = &lightnings; break;
    }
    if (!patterns || !data || Base::Contains(*patterns, data)) return;
    patterns->push_back(std::move(data));
    if (type != Pvp) return;
    // A duel gives 2 points instead of 1 for each chip in levels harder than Normal.
    if (DifficultyOf(*Owner()) > DifficultyType::Normal) baseScore = 2;
    // SubscribeToLightning() ignores pieces while there are no lightning patterns, so those
    // already on the board must be caught up on here.
    for (const Cell& cell : Owner()->AllCells())
        for (const ICellObject* object : cell.Objects()) SubscribeToLightning(*object);
}

void IEventNotificationBoardComponent::Count(const Patterns& patterns, ICellObject& object) {
    for (auto& pattern : patterns) {
        if (!pattern->Equals(&object.GetData())) continue;
        const auto data = std::static_pointer_cast<const ICellObjectData>(object.ShareData());
        // A gain needs a cell to be shown in, but AffectedObject is raised even for an object that
        // has none.
        if (object.Owner()) gains.push_back({data, object.Owner()});
        Wake();
        AffectedObject.Raise(data);
    }
}

void IEventNotificationBoardComponent::Tick(DeltaTime) {
    if (gains.empty()) return Rest();
    // All pieces that one match has destroyed are shown together, in the cell of the first one. If several matches had
    // this cell, the oldest one is used.
    std::map<const std::vector<CellPosition>*, Gain*> firstGains;
    for (Gain& gain : gains) {
        const auto match = std::ranges::find_if(
            matches, [&](const auto& cells) { return Base::Contains(cells, gain.Cell->Position()); });
        if (match == matches.end()) continue;
        // The first gain of a match collects the count of the others. Three pieces of one match
        // end with the counts 3, 0 and 0, and only the first is shown. A gain outside of the
        // stored matches keeps its 1 and is shown in its own cell.
        const auto [first, isNew] = firstGains.try_emplace(&*match, &gain);
        if (isNew) continue;
        ++first->second->Count;
        gain.Count = 0;
    }
    // The list is emptied before anything is placed, since attaching an object may raise
    // CellObjectAdded and so add new gains. Those stay for the next tick, and then the component
    // doesn't rest.
    const std::vector<Gain> currentGains = std::exchange(gains, {});
    matches.clear();
    for (const Gain& gain : currentGains)
        if (gain.Count) PlaceNotification(*gain.Cell, EventNotificationCellObjectData(gain.Data, gain.Count));
    if (gains.empty()) Rest();
}

// --- duel

void IEventNotificationBoardComponent::SubscribeToLightning(const ICellObject& object) {
    if (lightnings.empty()) return;
    const auto* lightning = dynamic_cast<const IColorLightningCellObject*>(&object);
    const auto isCounted = [&](const auto& pattern) { return pattern->Equals(&object.GetData()); };
    if (!lightning || shownPoints.contains(lightning) || std::ranges::none_of(lightnings, isCounted)) return;
    // The null entry marks the lightning as subscribed. It is kept after EndInfect, so that a
    // further call doesn't connect the same lightning twice.
    shownPoints[lightning] = nullptr;
    // The first chip places the notification and later ones add to it. With a baseScore of 2,
    // three chips make it show 2, 4 and 6, while PvpAffectedObject is raised with 2 each time. If
    // the cell refuses the notification, the points still count and the next chip tries again.
    connections += lightning->BeforeInfect.Subscribe([this, lightning](const ICellObject&) {
        auto*& notification = shownPoints[lightning];
        if (notification)
            notification->AddPoints(baseScore);
        else
            notification = ShowPoints(lightning->Owner(), baseScore, false);
        PvpAffectedObject.Raise(baseScore);
    });
    // Scores each active cell of the board, whatever it holds: 60 cells with a baseScore of 2 give
    // 120 points at once.
    connections += lightning->DoubleLightingInfected.Subscribe([this, lightning] {
        const auto cells = std::ranges::count_if(Owner()->AllCells(), &Cell::IsActive);
        const int score = baseScore * static_cast<int>(cells);
        ShowPoints(lightning->Owner(), score, true);
        PvpAffectedObject.Raise(score);
    });
    // Resetting the entry lets the next strike of this lightning begin a new notification instead
    // of using the dead one.
    connections += lightning->EndInfect.Subscribe([this, lightning] {
        if (auto* notification = std::exchange(shownPoints[lightning], nullptr)) notification->Die();
    });
}

// Looks the cell up again through the board, because placing needs a non-const one. The cast
// relies on PvpEventNotificationCellObjectFeature building this type for the record. Returns null
// without a cell, or if the cell refuses the object.
IPvpEventNotificationCellObject* IEventNotificationBoardComponent::ShowPoints(const Cell* cell, int points,
                                                                              bool isDoubleLighting) {
    if (!cell) return nullptr;
    return static_cast<IPvpEventNotificationCellObject*>(PlaceNotification(
        *Owner()->GetCell(cell->Position()), PvpEventNotificationCellObjectData(points, isDoubleLighting)));
}

void IEventNotificationBoardComponent::AddState(StateDigest& digest) const {
    for (const Patterns* patterns : {&destroyed, &created, &lightnings}) digest.Add(patterns->size());
    digest.Add(gains.size());
    digest.Add(baseScore);
}

void RegisterEventNotificationObjectCommand::Execute(Game& game) const {
    if (auto* notifications = game.Board().GetComponent<IEventNotificationBoardComponent>())
        notifications->RegisterEventObject(Type, EventObjectData);
}

} // namespace Puzzle::Match3
