#pragma once

#include "match3/rules/boosters/BoosterTypes.h"
#include "match3/rules/guide/Guide.h"

namespace Puzzle::Match3 {

/// Steps name cells by points.
inline CellPosition ToCell(FixedVector2 point) { return {point.X.ToInt(), point.Y.ToInt()}; }

/// One step of the guide at work: it decides which cells the player may use, and what ends it. Views read from it what
/// to show.
class GuideStepProcessor {
public:
    /// Forced, the next step does not wait for the board to rest.
    mutable Base::Signal<bool /*forceFinish*/> StepFinished;

    /// What the kinds of steps differ in.
    struct Kind {
        std::string_view Id;
        GuideStepProcessor* (*Make)(IGuideBoardComponent& guide, std::shared_ptr<const GuideStepData> data,
                                    const Kind& kind); // null for a record that does not fit
        GuideStepFinishEventType FinishCondition = GuideStepFinishEventType::Undefined;
        InGameBoosterType Booster = InGameBoosterType::Single;
    };

    GuideStepProcessor(IGuideBoardComponent& guide, std::shared_ptr<const GuideStepData> data, const Kind& kind,
                       GuideStepCells cells);
    GuideStepProcessor(const GuideStepProcessor&) = delete;
    virtual ~GuideStepProcessor() = default;

    std::string_view GuideId() const { return kind.Id; }
    const std::string& TextId() const { return data->TextId; }
    FixedVector2 TextPosition() const { return data->TextPosition; }
    const GuideStepCells& Cells() const { return cells; }
    InGameBoosterType BoosterType() const { return kind.Booster; }

    virtual GuideStepFinishEventType FinishCondition() const { return kind.FinishCondition; }

    /// Whether an additional step has found what it waits for, and is to be shown.
    bool IsPrepared() const { return isPrepared; }

    /// Whether the board offers what it asks for. It would never end.
    virtual bool CanBeDone() { return true; }

    /// Once, before it is shown.
    virtual void Prepare() {}
    /// Once it is asked to, an additional step shows itself as soon as the board offers what it is about.
    virtual void WaitForBoard() {}
    virtual void ActivateStep() {}
    virtual void Dispose() { connections.Clear(); }

protected:
    Board& GetBoard() const { return *guide.Owner(); }

    IGuideBoardComponent& guide;
    GuideStepCells cells;
    bool isPrepared = false;
    Base::Connections connections;

private:
    const std::shared_ptr<const GuideStepData> data;
    const Kind& kind;
};

/// Whether a step of that kind lets the player take a booster in his hand.
bool GivesBooster(std::string_view guideId);

/// Null for a record that is of no known kind.
GuideStepProcessor* ConstructGuideStepProcessor(IGuideBoardComponent& guide,
                                                const std::shared_ptr<const GuideStepData>& data);

} // namespace Puzzle::Match3
