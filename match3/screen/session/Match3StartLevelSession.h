#pragma once

#include "engine/scene/Component.h"
#include "match3/screen/windows/BriefingFlow.h"
#include "match3/session/Session.h"

#include <optional>

namespace Puzzle {
class Game;
class LevelData;
} // namespace Puzzle

namespace Puzzle::Match3 {

class Match3Service;
enum class DifficultyType : std::int32_t;

/// Session before a level: a window with its goals, where the player chooses and buys boosters.
class Match3StartLevelSession : public Engine::Component, public IMatch3Session {
public:
    Match3StartLevelSession();
    ~Match3StartLevelSession() override;

    void Init(Match3Service& newService) { service = &newService; }

    void StartSession(IMatch3SessionsController& sessionsController, std::shared_ptr<IMatch3SessionData> data) override;
    void StopSession() override;

    void ShowStartLevelWindow();
    /// Plays the level without asking the player.
    void StartPlayLevel() { PlayLevel(); }

    DifficultyType Difficulty() const;
    bool IsBonusLevel() const;

protected:
    void Update() override;
    virtual void PlayLevel();
    virtual void Quit();

    IMatch3SessionsController& Controller() const { return *controller; }
    const std::shared_ptr<IMatch3SessionData>& SessionData() const { return data; }

private:
    Match3Service* service = nullptr;
    IMatch3SessionsController* controller = nullptr;
    std::shared_ptr<IMatch3SessionData> data;
    std::shared_ptr<const LevelData> level;
    std::unique_ptr<const Puzzle::Game> game; // only for the goals in the window; never played
    std::optional<BriefingFlow> windows;
};

/// Start window between two levels. The next level starts without a cover. If the player declines, they leave the
/// levels.
class Match3NextLevelSession final : public Match3StartLevelSession {
protected:
    void PlayLevel() override;
    void Quit() override;
};

} // namespace Puzzle::Match3
