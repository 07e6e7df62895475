#pragma once

#include "base/EnumNames.h"
#include "base/Function.h"
#include "base/OrderedMap.h"
#include "minigames/framework/IngameTargets.h"
#include "minigames/framework/rendering/FinalRenderedResult.h"

#include <optional>

namespace QuonMinigames {

enum class TypeOfMinigameResult : std::uint8_t { None, Aborted, Completed };
ENUM_NAMES(TypeOfMinigameResult, None, Aborted, Completed);

/// What the finished object is made of, for as long as its pictures are to be taken. Each family has its own.
class IMinigameRestorableData {
public:
    virtual ~IMinigameRestorableData() = default;
};

/// What comes of one run.
struct MinigameResult {
    TypeOfMinigameResult ResultType = TypeOfMinigameResult::None;
    std::string MinigameID, EnvironmentID;
    /// None: there were no targets.
    std::optional<IngameTargetResult> TargetResult;
    std::shared_ptr<IMinigameRestorableData> RestorableData;
    /// The finished object: for each view of it, for each of its variants. Empty for a run that was left early.
    std::vector<std::vector<QuonMinigames::FinalRenderedResult>> FinalRenderedResult;
    /// What the player chose, such as "decor".
    Base::OrderedMap<std::string, std::string> FinalDataResult;
    /// Takes away everything that the minigame has brought along. To be called when its place is no longer seen.
    std::function<void()> DestroyAction;

    bool IsAllTasksCompleted() const { return !TargetResult || TargetResult->IsAllTasksCompleted(); }
    /// The choices as JSON, as quests keep them.
    std::string GetData() const;
};

} // namespace QuonMinigames
