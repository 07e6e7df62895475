#pragma once

#include "match3/rules/boosters/BoosterTypes.h"
#include "match3/rules/guide/Guide.h"

#include <optional>
#include <string_view>

namespace Puzzle::Match3 {

/// Converts a point, as steps store them, to a cell.
inline CellPosition ToCell(FixedVector2 point) { return {point.X.ToInt(), point.Y.ToInt()}; }

/// Running step of the guide: decides which cells the player can use, and what ends the step. Views read from it what
/// to show.
class GuideStepProcessor {
public:
    /// With `forceFinish`, the next step doesn't wait until the board is at rest.
    mutable Base::Signal<bool /*forceFinish*/> StepFinished;

    /// Describes a kind of steps.
    struct Kind {
        std::string_view Id;
        GuideStepProcessor* (*Make)(IGuideBoardComponent& guide, std::shared_ptr<const GuideStepData> data,
                                    const Kind& kind); // returns null if the record has another class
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

    /// Whether an additional step has found what it was waiting for, but is not shown yet.
    bool IsPrepared() const { return isPrepared; }

    /// Whether the player can do what the step asks for. Other steps are skipped, because they would never end, or
    /// point at a move that does nothing.
    virtual bool CanBeDone() { return true; }

    /// Called once, before the step is shown.
    virtual void Prepare() {}
    /// Called for additional steps after all others. From then on, the step waits until the board offers what it is
    /// about, and then shows itself.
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

/// Whether steps of that kind ask the player to select a booster.
bool AsksToSelectBooster(std::string_view guideId);

/// Whether levels can name cells for steps of that kind. Empty if a text can't contain such steps.
std::optional<bool> NamesCells(std::string_view guideId);

/// Creates the running step for a stored one. Returns null if its kind is unknown.
GuideStepProcessor* ConstructGuideStepProcessor(IGuideBoardComponent& guide,
                                                const std::shared_ptr<const GuideStepData>& data);

} // namespace Puzzle::Match3
