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

/// Base of the data from which a finished object can be built again to take its pictures. Each family has its own.
class IMinigameRestorableData {
public:
    virtual ~IMinigameRestorableData() = default;
};

/// Result of one run.
struct MinigameResult {
    TypeOfMinigameResult ResultType = TypeOfMinigameResult::None;
    std::string MinigameID, EnvironmentID;
    /// Empty if the minigame has no targets.
    std::optional<IngameTargetResult> TargetResult;
    std::shared_ptr<IMinigameRestorableData> RestorableData;
    /// Pictures of the finished object: a list of its variants for each view. Empty if the player has left early.
    std::vector<std::vector<QuonMinigames::FinalRenderedResult>> FinalRenderedResult;
    /// What the player has chosen, by names such as "decor".
    Base::OrderedMap<std::string, std::string> FinalDataResult;
    /// Removes the scene of the minigame and restores the engine's settings. Must be called when the scene is hidden.
    std::function<void()> DestroyAction;

    bool IsAllTasksCompleted() const { return !TargetResult || TargetResult->IsAllTasksCompleted(); }
    /// Returns the choices as JSON. Quests save them in this form.
    std::string GetData() const;
};

} // namespace QuonMinigames
