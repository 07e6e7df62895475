/*
 * Connects a level player, a host that keeps the progress and, on request, the developers' tools
 * and editor. Whenever the player's levels change, the host gets them again together with the name
 * of the chain. From there one of two ways is taken: Play runs the chain, or Edit opens the
 * editor, directly for a folder or after a download for an address.
 */
#include "game/Levels.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/text/Text.h"
#include "match3/session/levels/LevelsFolder.h"
#include "match3/session/levels/Match3LevelManager.h"

#include <stdexcept>

using namespace Puzzle::Match3;

// The chain is the part before the first slash: "test/0012" gives "test", and a text without a
// slash is taken whole.
Levels::Levels(Modules::Sound::SoundManager& sounds, bool hasCheats, const std::string& first)
    : chain(first.empty() ? "test" : first.substr(0, first.find('/'))),
      host(Engine::App().content.Load<MetaGameSettings>("match3/MetaGameSettings")),
      player(sounds, LevelPlayer::Covers::ByLevelPlayer) {
    // Subscribed before UseEditorLevels, so the host hears of a change that this call makes.
    levelsChanged = player.LevelsChanged.Subscribe([this] { host.SetupLevelRepository(player.Levels(), chain); });
    host.SetIsEnableSettingsButton(true);
    host.SetIsEnableBoostersPanel(true);
    host.SetIsEnableGoalsPanel(true);
    player.UseEditorLevels(EditorFolder());
    // Comes after the levels are set, because BeginAt looks the level up in them.
    if (!first.empty()) BeginAt(first);
    if (!hasCheats) return;
    player.Tools = &tools.emplace(Engine::App().settings.dataFolder + "/replays");
    editor.emplace(player, *tools);
}

void Levels::BeginAt(const std::string& level) {
    // Tries "test/0012" and then "test/0012.bytes"; the first that exists becomes the current
    // level.
    for (const std::string& uid : {level, level + ".bytes"})
        if (player.Levels().TryFindLevel(uid)) return host.SetCurrentLevel(uid);
    throw std::invalid_argument("There is no level " + level);
}

void Levels::Edit(const std::string& folderOrAddress) {
    if (folderOrAddress.find("://") == std::string::npos) return OpenEditor(folderOrAddress);
    downloadWindow.emplace("Download", Base::Vector2(), Base::Vector2(1000, 400));
    Engine::Text& progressText = downloadWindow->AddLine("Уровни загружаются…");
    downloadWindow->Show(true);
    downloader.emplace(Engine::App(), folderOrAddress, ContentVersion());
    downloadEvents += downloader->ProgressChanged.Subscribe([&progressText](float progress) {
        // The cast cuts off decimals: 0.426 is shown as 42 %.
        progressText.SetText(Base::Format("Уровни загружаются: {0} %", static_cast<int>(progress * 100)));
    });
    downloadEvents += downloader->Completed.Subscribe([this] { OpenDownloadedLevels(); });
    downloader->DownloadLevels();
}

/// After a failure, these are the levels of an earlier download, if there are any. The designer must know that.
void Levels::OpenDownloadedLevels() {
    const auto levels = downloader->MakeEditableCopy();
    // Captures a copy of the levels, since the button below may call this long after the method
    // has returned.
    const auto open = [this, levels] {
        downloadWindow->Show(false);
        OpenEditor(*levels);
    };
    if (levels && downloader->Error().empty()) return open();
    downloadWindow->Clear();
    downloadWindow->AddLine("Новые уровни не загрузились");
    const std::string& reason = downloader->Error(); // empty if only the copy has failed
    downloadWindow->AddLine(reason.empty() ? "Подробности — в журнале" : reason, 120);
    if (levels) downloadWindow->AddRow({{"Открыть уровни прошлой загрузки", open}});
    downloadWindow->AddRow({{"Выйти", [] { Engine::App().Quit(); }}});
}

void Levels::OpenEditor(const std::string& folder) {
    editor->Begin(host, folder, [] { Engine::App().Quit(); });
}

void Levels::Play() {
    player.Play(host, true, [] { Engine::App().Quit(); });
}
