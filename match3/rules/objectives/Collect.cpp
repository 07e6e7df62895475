/*
 * Hands destroyed pieces to collectors in order of priority, and spaces out the release of the
 * locks on their cells. RegisterCollectLock() puts a lock into the open group of equal pieces or
 * starts one, and Tick() releases locks from the front, one per interval. A group stops taking
 * pieces when its time is up, but stays in `closed` until its last lock is gone. With no groups
 * left the component rests, so a new lock has to wake it.
 */
#include "match3/rules/objectives/Collect.h"

#include "match3/rules/elements/HideContent.h"
#include "puzzle/game/StateDigest.h"

#include <algorithm>
#include <span>
#include <utility>

namespace Puzzle::Match3 {

namespace {

/// Whether something covers the collector. Other collectors get its pieces then.
bool IsHidden(const IPriorityCollectObject* collector) {
    return IsHiddenObject(dynamic_cast<const ICellObject*>(collector));
}

} // namespace

void ICollectBoardComponent::OnInit() {
    BoardComponent::OnInit();
    connections += Owner()->CellObjectDestroyed.Subscribe([this](ICellObject& object) {
        // The first visible collector that takes the piece ends the search. An index stays usable
        // if a collector adds to the list during its call, unlike an iterator.
        for (std::size_t i = 0; i < collectors.size(); ++i)
            if (!IsHidden(collectors[i]) && collectors[i]->TryCollectCellObject(object)) return;
    });
}

void ICollectBoardComponent::Register(IPriorityCollectObject& collector) {
    collectors.push_back(&collector);
    std::ranges::stable_sort(collectors, std::greater(), &IPriorityCollectObject::UpdatePriority);

    // Shuffles collectors with the same priority, except the first one of each lower priority. This must stay so: the
    // random numbers of all levels depend on it.
    for (std::size_t begin = 0, i = 0; i <= collectors.size(); ++i) {
        // With priorities 5, 5, 3, 3, 3, places 0 and 1 are shuffled when `i` is 2. Then `begin`
        // skips to 3, and places 3 and 4 are shuffled at the end; place 2 keeps its collector.
        const bool isEqual = i < collectors.size() &&
                             (i == begin || collectors[i]->UpdatePriority() == collectors[begin]->UpdatePriority());
        if (isEqual || begin > i) continue;
        std::span equals(collectors.begin() + static_cast<std::ptrdiff_t>(begin), i - begin);
        game.RandomShuffle(equals);
        begin = i + 1;
    }
}

void ICollectBoardComponent::Unregister(IPriorityCollectObject& collector) { std::erase(collectors, &collector); }

const IPriorityCollectObject* ICollectBoardComponent::TryCollect(const IEntityData& data) const {
    const auto found = std::ranges::find_if(
        collectors, [&](const auto* collector) { return !IsHidden(collector) && collector->IsNeedCollect(data); });
    return found == collectors.end() ? nullptr : *found;
}

auto ICollectBoardComponent::FindGroup(const IEntityData& data) const -> const Group* {
    // Closed groups are left out, so a further equal piece starts a new group with the full
    // interval.
    const auto found = std::ranges::find_if(open, [&](const Group& group) { return group.Kind->Equals(&data); });
    return found == open.end() ? nullptr : &*found;
}

int ICollectBoardComponent::GetDelay(const IEntityData& data, DelayHandler onChange) const {
    const Group* group = FindGroup(data);
    if (!group) return 0;
    if (onChange) group->Handlers.push_back(std::move(onChange));
    return group->CollectDelay;
}

void ICollectBoardComponent::RegisterCollectLock(std::shared_ptr<const IEntityData> data,
                                                 std::shared_ptr<ReleasableLock> lock) {
    if (!TryCollect(*data)) return lock->Release();
    Wake();
    auto* group = const_cast<Group*>(FindGroup(*data));
    if (!group) {
        group = &open.emplace_back();
        group->Kind = std::move(data);
        group->TillClosed = DeltaTime(feature.StackCollectDelay.Value());
        group->TillNext = group->Interval = DeltaTime(feature.CollectIntervalMax.Value());
    }
    AddLock(*group, std::move(lock));
}

void ICollectBoardComponent::AddLock(Group& group, std::shared_ptr<ReleasableLock> lock) {
    group.Locks.push_back(std::move(lock));
    const int count = static_cast<int>(group.Locks.size());
    // With the default values and nothing released yet, five pieces keep the interval at 100 and
    // bring the delay to 500. The sixth shortens the interval to 95, so the delay becomes 95 * 5 +
    // 95 = 570. The 20th reaches the minimum of 25.
    const int step = count < 6 ? 0 : feature.CollectIntervalDenominator.Value();
    const int interval = std::max(feature.CollectIntervalMin.Value(), group.Interval.Milliseconds() - step);
    if (interval != group.Interval.Milliseconds()) {
        group.CollectDelay = interval * (count - 1);
        int position = 0;
        // The nth handler is told n intervals, which fits if each piece adds one handler, in the
        // order of the locks. Looping over a copy lets a handler call GetDelay() and add another
        // one.
        for (auto& handler : std::vector(group.Handlers)) handler(interval * ++position);
    }
    group.Interval = DeltaTime(interval);
    group.CollectDelay += interval;
}

void ICollectBoardComponent::ReleaseNextIfDue(Group& group) {
    if (group.TillNext > DeltaTime::Zero) return;
    // Starts afresh without carrying over any excess, so even a long tick releases at most one
    // lock per group.
    group.TillNext = group.Interval;
    group.Locks.front()->Release();
    group.Locks.pop_front();
}

void ICollectBoardComponent::Tick(DeltaTime dt) {
    if (open.empty() && closed.empty()) return Rest();
    for (auto* groups : {&open, &closed})
        for (Group& group : *groups) {
            group.TillClosed -= dt;
            group.TillNext -= dt;
        }
    // Closed groups go first, so one that closes in this tick releases nothing before the next.
    for (Group& group : closed) ReleaseNextIfDue(group);
    for (Group& group : open)
        if (group.TillClosed > DeltaTime::Zero)
            ReleaseNextIfDue(group);
        else
            closed.push_back(std::move(group));
    std::erase_if(closed, [](const Group& group) { return group.Locks.empty(); });
    std::erase_if(open, [](const Group& group) { return group.TillClosed <= DeltaTime::Zero || group.Locks.empty(); });
}

void ICollectBoardComponent::AddState(StateDigest& digest) const {
    for (auto* groups : {&open, &closed})
        for (const Group& group : *groups) {
            digest.Add(group.Locks.size());
            digest.Add(group.TillClosed.Milliseconds());
            digest.Add(group.TillNext.Milliseconds());
        }
}

} // namespace Puzzle::Match3
