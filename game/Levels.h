#pragma once

#include "match3/editor/DeveloperEditor.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/host/MetaGame.h"
#include "match3/session/levels/Match3LevelDownloader.h"
#include "match3/tools/DeveloperTools.h"
#include "match3/tools/ToolWindow.h"

/// Plays the levels of one chain one after the other, without the rest of the game, or opens the level editor.
class Levels final {
public:
    /// `first` is the address of the level to begin with, such as "test/0012"; the levels of its chain follow. Empty =
    /// the chain "test", from the level that the player reached last. Throws std::invalid_argument if there is no such
    /// level. `hasCheats` adds the developers' tools and the level editor.
    Levels(Modules::Sound::SoundManager& sounds, bool hasCheats, const std::string& first = {});

    /// Needs `hasCheats`. Opens the level editor with the levels of a folder; an address with "://" downloads the
    /// newest levels from there first. If that fails, the designer is told why, and can open the levels of the last
    /// download. Closing the editor ends the program.
    void Edit(const std::string& folderOrAddress);

    /// Starts playing. Leaving the levels ends the program.
    void Play();

private:
    void BeginAt(const std::string& level);
    void OpenEditor(const std::string& folder);
    void OpenDownloadedLevels();

    const std::string chain;       // name of the played chain
    Puzzle::Match3::MetaGame host; // keeps the progress, and is told of the result of each level
    std::optional<Puzzle::Match3::DeveloperTools> tools;
    std::optional<Puzzle::Match3::DeveloperEditor> editor;
    std::optional<Puzzle::Match3::Match3LevelDownloader> downloader;
    std::optional<Puzzle::Match3::ToolWindow> downloadWindow;
    Base::Connections downloadEvents;
    Puzzle::Match3::LevelPlayer player;
    Base::Connection levelsChanged;
};
