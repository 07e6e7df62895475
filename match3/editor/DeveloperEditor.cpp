/*
 * Links the level player, the cheats of a played level and the level editor. Begin() starts with a
 * fresh editor, Edit() reuses the present one or makes the first, and the ReturnToEditor callback
 * goes back to it from a trial. These paths lead to OpenEditor(), which gets the editor together
 * with the service of the current session.
 */
#include "match3/editor/DeveloperEditor.h"

#include "engine/drawing/Sprite.h"
#include "match3/editor/EditorSession.h"
#include "match3/session/BrixMetaGame.h"
#include "match3/view/feedback/LevelFeedback.h"
#include "puzzle/game/Game.h"

#include <stdexcept>

namespace Puzzle::Match3 {

DeveloperEditor::DeveloperEditor(LevelPlayer& player, DeveloperTools& tools) : player(player), bot(tools) {
    tools.Extras.push_back({"Editor", [this](const PlayedLevel& level) { Edit(level); }});
    player.ReturnToEditor = [this](Match3Service& service, IMatch3SessionsController& sessions) {
        if (!editor || !editor->IsTried) return false;
        OpenEditor({*editor, service}, sessions);
        return true;
    };
}

LevelEditor& DeveloperEditor::MakeEditor() {
    // This destroys an editor made earlier, so references to that one end here. The subscription
    // below then replaces the one to the old editor.
    editor.emplace(player.Rules());
    repositoryChange = editor->LevelRepositoryChanged.Subscribe([this] { player.UseEditorLevels(editor->Folder()); });
    return *editor;
}

void DeveloperEditor::Begin(IBrixMetaGame& host, const std::string& folder, std::function<void()> closed) {
    MakeEditor();
    if (!folder.empty() && !editor->SetFolder(folder)) throw std::invalid_argument("There is no folder " + folder);
    const std::string playedUid = host.CurrentLevelData().LevelUid;
    const bool hasOpenLevel = !editor->LevelUid().empty() || !editor->Edited.IsSaved();
    if (!hasOpenLevel && editor->Repository().TryFindLevel(playedUid)) editor->Open(playedUid);
    player.Begin(host, std::move(closed), [this](Match3Service& service, IMatch3SessionsController& sessions) {
        service.host.feedback.LogsVibration = true;
        OpenEditor({*editor, service}, sessions);
    });
}

void DeveloperEditor::Edit(const PlayedLevel& level) {
    EditorSessionArgs args{editor ? *editor : MakeEditor(), level.service};
    // If the editor already has this level, `nextUid` stays empty and the editor keeps its own
    // state of it, unsaved changes included.
    if (args.editor.LevelUid() != level.levelUid) {
        args.nextUid = level.levelUid;
        args.nextLevel = level.game.OriginData();
    }
    OpenEditor(args, level.sessions);
}

} // namespace Puzzle::Match3
