#pragma once

#include "base/EnumNames.h"
#include "base/Fields.h"
#include "base/Function.h"
#include "base/Signal.h"

#include <map>
#include <string>
#include <vector>

namespace QuonMinigames {

/// Targets come in groups, one for each phase of play.
enum class TargetID : std::uint8_t { Unknown, First, Second, Third, Fourth, Fifth };
ENUM_NAMES(TargetID, Unknown, First, Second, Third, Fourth, Fifth);

/// Something to reach while playing: a measure of the game compared with a value.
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
    /// What is measured; each family knows its own.
    std::string source;
    Function function = Function::AboveOrEquals;
    float comparing = 0;
    /// Compared with that instead, which is measured, too. Empty: with the value.
    std::string comparingValueB;

    /// The text is chosen by the number where it has one: 1, 2 to 4, and all others.
    bool isNumeric = false;
    std::string localizationKeySingle, localizationKeyDouble, localizationKeyMultiple;

    bool IsReached(float value, float wanted) const;
    const std::string& TextKey() const;
    void Describe(Base::Fields& f);
};

struct IngameTargetResult {
    enum class ResultType : std::uint8_t { NotRequired, Incomplete, Complete };
    friend ENUM_NAMES(ResultType, NotRequired, Incomplete, Complete);

    /// Groups without targets are not listed: nothing is required of them.
    std::map<TargetID, ResultType> Map;

    ResultType Of(TargetID id) const;
    bool IsAllTasksCompleted() const;
    void CompleteAllIncompleted();
};

/// Watches the targets of the phase that is being played.
class IngameTargetController {
public:
    using Measure = std::function<float(const std::string& source)>;

    IngameTargetController(std::vector<IngameTarget> targets, bool areEnabled);

    bool HasTargets() const { return hasTargets; }
    bool TargetExists(TargetID id) const { return result.Map.contains(id); }
    /// Also of a group that there isn't.
    bool IsCompleted(TargetID id) const {
        return !TargetExists(id) || result.Of(id) == IngameTargetResult::ResultType::Complete;
    }
    /// The first one of the present phase, or none.
    const IngameTarget* Shown() const;
    /// That one alone, as it was measured last.
    bool IsShownReached() const { return isShownReached; }
    /// Another phase begins. `measure` is asked for as long as that lasts.
    void ActivateTargets(TargetID id, Measure newMeasure = {});
    void DeactivateTargets() { ActivateTargets(TargetID::Unknown); }
    /// Measures anew.
    void Refresh();
    /// As with a tutorial: nobody has to reach anything.
    void DisableAndCompleteAll();

    const IngameTargetResult& Result() const { return result; }

    /// Another phase begins: its first target, or none.
    Base::Signal<const IngameTarget*> OnActivated;

private:
    const std::vector<IngameTarget> targets;
    IngameTargetResult result;
    TargetID active = TargetID::Unknown;
    Measure measure;
    bool hasTargets, isShownReached = false;
};

} // namespace QuonMinigames
