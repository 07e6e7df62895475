#include "game/Levels.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "match3/session/levels/Match3LevelManager.h"

#include <stdexcept>

using namespace Puzzle::Match3;

Levels::Levels(Modules::Sound::SoundManager& sounds, bool hasCheats, const std::string& first)
    : chain(first.empty() ? "test" : first.substr(0, first.find('/'))),
      host(Engine::App().content.Load<MetaGameSettings>("match3/MetaGameSettings")),
      player(sounds, LevelPlayer::Covers::Own) {
    changed = player.LevelsChanged.Subscribe([this] { host.SetupLevelRepository(player.Levels(), chain); });
    host.SetIsEnableSettingsButton(true);
    host.SetIsEnableBoostersPanel(true);
    host.SetIsEnableGoalsPanel(true);
    player.UseEditorLevels();
    if (!first.empty()) BeginAt(first);
    if (!hasCheats) return;
    player.Tools = &tools.emplace(Engine::App().settings.dataFolder + "/replays");
    editor.emplace(player, *tools);
}

void Levels::BeginAt(const std::string& level) {
    for (const std::string& uid : {level, level + ".bytes"})
        if (player.Levels().TryFindLevel(uid)) return host.SetCurrentLevel(uid);
    throw std::invalid_argument("There is no level " + level);
}

void Levels::Edit(const std::string& folderOrAddress) {
    if (folderOrAddress.find("://") == std::string::npos) return OpenEditor(folderOrAddress);
    downloader.emplace(Engine::App(), folderOrAddress, ContentVersion());
    downloaded = downloader->Completed.Subscribe([this] {
        const auto levels = downloader->MakeEditableCopy();
        if (levels)
            OpenEditor(*levels);
        else
            Engine::App().Quit(); // the log says why it failed
    });
    downloader->DownloadLevels();
}

void Levels::OpenEditor(const std::string& folder) {
    editor->Begin(host, folder, [] { Engine::App().Quit(); });
}

void Levels::Play() {
    player.Play(host, true, [] { Engine::App().Quit(); });
}
