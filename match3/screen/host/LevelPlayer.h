#pragma once

#include "match3/screen/host/ContentSources.h"
#include "match3/screen/session/Match3Service.h"
#include "match3/screen/session/Match3SessionController.h"
#include "match3/view/feedback/LevelFeedback.h"
#include "puzzle/game/Game.h"
#include "puzzle/levels/LevelRepository.h"

#include <optional>

namespace Puzzle::Match3 {

class UpdatedLevelsBackend;
struct LevelsSource;
struct RulesSettings;

/// Returns a serializer that knows all classes in files of levels.
DataSerializer LevelReader();

/// Plays the levels of the game for a host. The host decides which level is next, and pays for it.
class LevelPlayer final : IFeatureRepository {
public:
    /// Who shows the cover when levels are entered and left: this class or the host.
    enum class Covers { ByLevelPlayer, ByHost };

    /// Match3Service::Register() must have been called before.
    LevelPlayer(Modules::Sound::SoundManager& sounds, Covers covers);
    ~LevelPlayer() override;

    LevelRepository& Levels() { return levels; }
    /// Starts looking for newer levels on a server. They are used as soon as no level is being played.
    void LookForUpdates(LevelsSource source);
    /// Version of the levels in use. Empty if LookForUpdates() was not called, or a developer has chosen a folder of
    /// levels.
    std::string LevelsVersion() const;
    /// Raised when `Levels()` has been read anew: each level may be another one, even if its uid is the same.
    Base::Signal<> LevelsChanged;
    /// Replaces the levels with those in a folder of the level editor, for developers. Chains that the folder does not
    /// have stay.
    void UseEditorLevels(const std::string& folder);

    /// Developer tools for levels that are started from now on, or null. With tools, levels start and end without a
    /// cover.
    ILevelTools* Tools = nullptr;
    /// For the level editor, otherwise null: called when the player wants to leave. Returns true if it has opened the
    /// editor again; then `onLeave` is not called.
    std::function<bool(Match3Service&, IMatch3SessionsController&)> ReturnToEditor;

    /// Returns a game that has not been started, to read its goals. Throws if there is no such level.
    std::unique_ptr<const Game> Preview(const std::string& levelUid) const;

    /// Builds rules from the current settings. Each call builds new ones.
    std::shared_ptr<const GameRules> Rules() const;
    /// Loads the settings "match3/<id>" for levels that are started from now on; empty = default. Keeps the current
    /// ones if there is no such config.
    void UseRules(const std::string& id);

    /// Loads the host's current level over several frames, so that Play() starts without a pause. Optional: Play()
    /// loads what is missing.
    Engine::Routine Prepare(IBrixMetaGame& host);
    /// Plays the host's current level, and further ones as long as the player goes on. If `showsStartWindow`, the
    /// start window opens first. `onLeave` is called when the player wants to leave; the last picture stays on the
    /// screen until RemoveLastLevel() or Stop() is called.
    void Play(IBrixMetaGame& host, bool showsStartWindow, std::function<void()> onLeave);
    /// Like Play(), but `launch` decides which session comes first.
    void Begin(IBrixMetaGame& host, std::function<void()> onLeave,
               const std::function<void(Match3Service&, IMatch3SessionsController&)>& launch);
    void Stop();
    /// Removes the last picture but keeps everything loaded, while the host already shows something else.
    void RemoveLastLevel();
    /// Returns null if no level is being played.
    Match3GameSession* CurrentGame() const { return sessions ? sessions->CurrentGame() : nullptr; }
    /// DifficultyType; 0 = simple, or no level is being played
    int CurrentDifficulty() const;

private:
    std::shared_ptr<const GameRules> GetRules(const GameData*) override {
        return preparedRules ? preparedRules : Rules();
    }
    void ApplyUpdates();
    void ReloadLevels();
    void EndAndApplyUpdates();
    void Open(IBrixMetaGame& host);
    void End();

    std::shared_ptr<const RulesSettings> settings;
    std::shared_ptr<const GameRules> previewRules; // of Preview(), which must not take long
    ContentRepository assets;
    LanguageSource texts;
    const std::shared_ptr<UpdatedLevelsBackend> backend;
    LevelRepository levels;
    Base::Connection updated;
    Modules::Sound::SoundManager& sounds;
    const Covers covers;

    // Exist only while levels are played or prepared.
    std::optional<LevelFeedback> feedback;
    std::unique_ptr<Match3Service> service;
    std::unique_ptr<Match3SessionController> sessions;
    std::shared_ptr<const GameRules> preparedRules; // of a level that Prepare() has loaded; null once it is played
    Base::Connection stopSubscription;
};

} // namespace Puzzle::Match3
