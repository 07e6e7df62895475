#pragma once

#include "match3/editor/DeveloperEditor.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/host/MetaGame.h"
#include "match3/session/levels/Match3LevelDownloader.h"
#include "match3/tools/DeveloperTools.h"

/// Lets a person play the levels of the game, one after the other, without the rest of it.
class Levels final {
public:
    /// Throws when there is no such level to begin with.
    Levels(Modules::Sound::SoundManager& sounds, bool hasCheats, const std::string& first = {});

    /// Makes levels instead: those of the folder or, for an address, the newest ones that a server has there. Who
    /// closes the editor leaves the game.
    void Edit(const std::string& folderOrAddress);

    /// The player goes on where he has stopped. Who leaves them leaves the game.
    void Play();

private:
    void BeginAt(const std::string& level);
    void OpenEditor(const std::string& folder);

    const std::string chain;       // of those that are played
    Puzzle::Match3::MetaGame host; // hears of the end of the last level
    std::optional<Puzzle::Match3::DeveloperTools> tools;
    std::optional<Puzzle::Match3::DeveloperEditor> editor;
    std::optional<Puzzle::Match3::Match3LevelDownloader> downloader;
    Base::Connection downloaded;
    Puzzle::Match3::LevelPlayer player;
    Base::Connection changed;
};
