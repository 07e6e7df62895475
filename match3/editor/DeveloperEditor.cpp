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

LevelEditor& DeveloperEditor::Make() {
    editor.emplace(player.Rules());
    changing = editor->LevelRepositoryChanged.Subscribe([this] { player.PlayLevelsInWork(); });
    return *editor;
}

void DeveloperEditor::Begin(IBrixMetaGame& host, const std::string& folder, std::function<void()> closed) {
    Make();
    if (!folder.empty() && !editor->SetFolder(folder)) throw std::invalid_argument("There is no folder " + folder);
    const std::string played = host.CurrentLevelData().LevelUid;
    const bool hasWork = !editor->LevelUid().empty() || !editor->Edited.IsSaved();
    if (!hasWork && editor->Repository().TryFindLevel(played)) editor->Open(played);
    const auto leave = [this, closed = std::move(closed)] { editor->IsTried ? goOn() : closed(); };
    player.Begin(host, leave, [this](Match3Service& service, IMatch3SessionsController& sessions) {
        service.host.feedback.LogsVibration = true;
        goOn = [this, &service, &sessions] { OpenEditor({*editor, service}, sessions); };
        goOn();
    });
}

void DeveloperEditor::Edit(const PlayedLevel& level) {
    EditorPlace place{editor ? *editor : Make(), level.service};
    if (place.editor.LevelUid() != level.levelUid) {
        place.wantedUid = level.levelUid;
        place.wanted = level.game.OriginData();
    }
    OpenEditor(place, level.sessions);
}

} // namespace Puzzle::Match3
