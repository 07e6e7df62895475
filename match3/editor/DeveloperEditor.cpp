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
}

LevelEditor& DeveloperEditor::MakeEditor() {
    editor.emplace(player.Rules());
    repositoryChange = editor->LevelRepositoryChanged.Subscribe([this] { player.UseEditorLevels(); });
    return *editor;
}

void DeveloperEditor::Begin(IBrixMetaGame& host, const std::string& folder, std::function<void()> closed) {
    MakeEditor();
    if (!folder.empty() && !editor->SetFolder(folder)) throw std::invalid_argument("There is no folder " + folder);
    const std::string playedUid = host.CurrentLevelData().LevelUid;
    const bool hasOpenLevel = !editor->LevelUid().empty() || !editor->Edited.IsSaved();
    if (!hasOpenLevel && editor->Repository().TryFindLevel(playedUid)) editor->Open(playedUid);
    const auto leave = [this, closed = std::move(closed)] {
        if (editor->IsTried)
            reopenEditor();
        else
            closed();
    };
    player.Begin(host, leave, [this](Match3Service& service, IMatch3SessionsController& sessions) {
        service.host.feedback.LogsVibration = true;
        reopenEditor = [this, &service, &sessions] { OpenEditor({*editor, service}, sessions); };
        reopenEditor();
    });
}

void DeveloperEditor::Edit(const PlayedLevel& level) {
    EditorSessionArgs args{editor ? *editor : MakeEditor(), level.service};
    if (args.editor.LevelUid() != level.levelUid) {
        args.nextUid = level.levelUid;
        args.nextLevel = level.game.OriginData();
    }
    OpenEditor(args, level.sessions);
}

} // namespace Puzzle::Match3
