#pragma once

#include "match3/screen/host/ContentSources.h"
#include "match3/screen/session/Match3Service.h"
#include "match3/screen/session/Match3SessionController.h"
#include "match3/view/feedback/LevelFeedback.h"
#include "puzzle/game/Game.h"
#include "puzzle/levels/LevelRepository.h"

#include <optional>

namespace Engine {
class Content;
}

namespace Puzzle::Match3 {

class UpdatedLevelsBackend;
struct LevelsSource;
struct RulesSettings;

/// Knows all that levels are made of.
DataSerializer LevelReader();

/// Plays the levels of the game, for any host.
class LevelPlayer final : IFeatureRepository {
public:
    /// Who covers the screen on the way into a level and out of it.
    enum class Covers { Own, OfTheHost };

    /// Everything that levels need must be known to the content: see Match3Service::Register().
    LevelPlayer(Modules::Sound::SoundManager& sounds, Covers covers);
    ~LevelPlayer() override;

    LevelRepository& Levels() { return levels; }
    /// Newer levels from there are played as soon as none is under way.
    void LookForUpdates(LevelsSource source);
    /// Of the levels that are played, where there are updates.
    std::string LevelsVersion() const;
    /// They are not those of before.
    Base::Signal<> LevelsChanged;
    /// From now on all that the editor shows is played, whether it was ever shipped or not.
    void PlayLevelsInWork();

    /// Of the next levels, which then come and go without a cover of their own.
    ILevelTools* Tools = nullptr;

    /// The level at its start, to look at. Throws when there is none of that uid.
    std::unique_ptr<const Game> Preview(const std::string& levelUid) const;

    /// Built anew each time, by the settings as they are then.
    std::shared_ptr<const GameRules> Rules() const;
    /// Others from now on: "match3/<id>". Empty for the usual ones, which stay when there are none of that name.
    void UseRules(const std::string& id);

    /// Makes what the host's current level needs, over several frames. Play() then begins without a halt; it does so
    /// unprepared, too.
    Engine::Routine Prepare(IBrixMetaGame& host);
    /// The host's current level, after the window that asks for boosters, or at once. The player goes on from level to
    /// level as the host lets him. It calls back when he wants to leave; the last picture stays until ClearPicture()
    /// or Stop().
    void Play(IBrixMetaGame& host, bool asksFirst, std::function<void()> leave);
    /// The same, but it begins with something else than a level.
    void Begin(IBrixMetaGame& host, std::function<void()> leave,
               const std::function<void(Match3Service&, IMatch3SessionsController&)>& launch);
    void Stop();
    /// Of the last picture only the place remains: something else is shown before he is gone.
    void ClearPicture();
    /// Null when no level is played.
    Match3GameSession* CurrentGame() const { return sessions ? sessions->CurrentGame() : nullptr; }
    /// 0 when it is a simple one, or none.
    int CurrentDifficulty() const;

private:
    std::shared_ptr<const GameRules> GetRules(const GameData*) override { return prepared ? prepared : Rules(); }
    void TakeUpdates();
    void ReadLevelsAnew();
    /// What was played ends, and newer levels take the place of the old ones.
    void MakeRoom();
    void Open(IBrixMetaGame& host);
    void End();

    std::shared_ptr<const RulesSettings> settings;
    ContentRepository assets;
    LanguageSource texts;
    const std::shared_ptr<UpdatedLevelsBackend> backend;
    LevelRepository levels;
    Base::Connection updated;
    Modules::Sound::SoundManager& sounds;
    const Covers covers;

    // While levels are played.
    std::optional<LevelFeedback> feedback;
    std::unique_ptr<Match3Service> service;
    std::unique_ptr<Match3SessionController> sessions;
    std::shared_ptr<const GameRules> prepared; // of the next level, until somebody plays it
    Base::Connection closing;
};

} // namespace Puzzle::Match3
