#pragma once

#include "base/EnumNames.h"
#include "base/Fields.h"
#include "base/Function.h"
#include "base/Signal.h"

#include <map>
#include <string>
#include <vector>

namespace QuonMinigames {

/// Group of targets. Each phase of a minigame has one group.
enum class TargetID : std::uint8_t { Unknown, First, Second, Third, Fourth, Fifth };
ENUM_NAMES(TargetID, Unknown, First, Second, Third, Fourth, Fifth);

/// Target that the player has to reach in a minigame: a measured value is compared with a number.
struct IngameTarget {
    enum class Function : std::uint8_t {
        BelowThan = 0,
        EqualsTo = 1,
        AboveThan = 2,
        BelowOrEquals = 10,
        AboveOrEquals = 11,
        NotEquals = 12
    };
    friend ENUM_NAMES(Function, BelowThan, EqualsTo, AboveThan, BelowOrEquals, AboveOrEquals, NotEquals);

    std::string id;
    TargetID targetID = TargetID::First;
    /// Name of the measured value. Each family of minigames has names of its own.
    std::string source;
    Function function = Function::AboveOrEquals;
    float comparing = 0;
    /// Name of another measured value that is used instead of `comparing`; empty = `comparing` counts.
    std::string comparingValueB;

    /// Whether the text depends on `comparing`: "single" is for 1, "double" for 2 to 4, "multiple" for all others. If
    /// false, the text is always "single".
    bool isNumeric = false;
    std::string localizationKeySingle, localizationKeyDouble, localizationKeyMultiple;

    bool IsReached(float value, float wanted) const;
    const std::string& TextKey() const;
    void Describe(Base::Fields& f);
};

struct IngameTargetResult {
    enum class ResultType : std::uint8_t { NotRequired, Incomplete, Complete };
    friend ENUM_NAMES(ResultType, NotRequired, Incomplete, Complete);

    /// Result of each group. Groups without targets are not in the map: nothing is required of them.
    std::map<TargetID, ResultType> Map;

    ResultType Of(TargetID id) const;
    bool IsAllTasksCompleted() const;
    void CompleteAllIncompleted();
};

/// Measures the targets of the current phase of a minigame.
class IngameTargetController {
public:
    using Measure = std::function<float(const std::string& source)>;

    IngameTargetController(std::vector<IngameTarget> targets, bool areEnabled);

    bool HasTargets() const { return hasTargets; }
    bool TargetExists(TargetID id) const { return result.Map.contains(id); }
    /// Also true for a group without targets.
    bool IsCompleted(TargetID id) const {
        return !TargetExists(id) || result.Of(id) == IngameTargetResult::ResultType::Complete;
    }
    /// Returns the target that the panel shows: the first one of the current phase, or null.
    const IngameTarget* Shown() const;
    /// Whether Shown() was reached when it was measured last.
    bool IsShownReached() const { return isShownReached; }
    /// Begins another phase. `newMeasure` returns the value of a `source`, and is called until the next phase begins.
    void ActivateTargets(TargetID id, Measure newMeasure = {});
    void DeactivateTargets() { ActivateTargets(TargetID::Unknown); }
    /// Measures the targets of the current phase again.
    void Refresh();
    /// Switches the targets off and counts all of them as reached, as for a tutorial.
    void DisableAndCompleteAll();

    const IngameTargetResult& Result() const { return result; }

    /// Raised when another phase begins, with its first target or null.
    Base::Signal<const IngameTarget*> OnActivated;

private:
    const std::vector<IngameTarget> targets;
    IngameTargetResult result;
    TargetID active = TargetID::Unknown;
    Measure measure;
    bool hasTargets, isShownReached = false;
};

} // namespace QuonMinigames
