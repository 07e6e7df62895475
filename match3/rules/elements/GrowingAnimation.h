#pragma once

#include "match3/rules/playing/GameStartItem.h"
#include "puzzle/game/Features.h"
#include "puzzle/values/ValueRef.h"

#include <memory>
#include <vector>

namespace Puzzle::Match3 {

class GrowingAnimationCellObjectComponentData
    : public CellObjectComponentData<GrowingAnimationCellObjectComponentData> {
public:
    static constexpr std::string_view Name = "GrowingAnim", Guid = "ED70AEE5-5074-4E5A-8B0E-72E20A4C65D5";
};

/// Marks an object that grows out of the ground when the level starts. Its view plays the animation at AnimationStart.
class IGrowingAnimationCellObjectComponent : public CellObjectComponent<GrowingAnimationCellObjectComponentData> {
public:
    mutable Base::Signal<> AnimationStart;

    using CellObjectComponent::CellObjectComponent;
};

class GrowingAnimationCellObjectComponentFeature
    : public CellObjectComponentFeature<GrowingAnimationCellObjectComponentFeature,
                                        IGrowingAnimationCellObjectComponent> {
public:
    static constexpr std::string_view Guid = "631D4967-1900-4F87-96D0-A5709CAE19C2";
};

class GrowingAnimationBoardComponentFeature;

class GrowingAnimationBoardComponentData : public BoardComponentData<GrowingAnimationBoardComponentData> {
public:
    static constexpr std::string_view Name = "GrowingAnimation", Guid = "B3CC5F7F-DB90-431C-A82A-AC41E6B98ED4";
};

/// Starts the growing animations when the level begins: one topmost object after the other, in random order. Reshuffles
/// are blocked until all have started.
class IGrowingAnimationBoardComponent : public BoardComponent<GrowingAnimationBoardComponentData>,
                                        public IGameStartItem {
public:
    IGrowingAnimationBoardComponent(const Origin& origin, const GrowingAnimationBoardComponentFeature& feature)
        : BoardComponent(origin), feature(feature) {}

    int Priority() const override { return 1; }
    void ProcessOnGameStart(std::function<void()> onProcessEnd) override;
    void Tick(DeltaTime dt) override;

protected:
    void OnInit() override;

private:
    const GrowingAnimationBoardComponentFeature& feature;
    const std::shared_ptr<ReleasableLock> reshuffleLock = std::make_shared<ReleasableLock>();
    std::vector<IGrowingAnimationCellObjectComponent*> waiting; // the next one is the last of the list
    int count = 0;
    DeltaTime elapsed;
    std::function<void()> onEnd;
    bool isRunning = false;
};

class GrowingAnimationBoardComponentFeature
    : public BoardComponentFeature<GrowingAnimationBoardComponentFeature, IGrowingAnimationBoardComponent> {
public:
    static constexpr std::string_view Guid = "3CBE02B7-F048-4221-9F68-31B792E1912B";

    /// Time in which all animations are started.
    ValueRef<DeltaTime> GrowingDuration = DeltaTime(1000);
};

} // namespace Puzzle::Match3
