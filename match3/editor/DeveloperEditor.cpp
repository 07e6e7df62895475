#include "match3/editor/DeveloperEditor.h"

#include "engine/drawing/Sprite.h"
#include "match3/editor/EditorSession.h"
#include "match3/view/feedback/LevelFeedback.h"
#include "puzzle/game/Game.h"

#include <stdexcept>

namespace Puzzle::Match3 {

DeveloperEditor::DeveloperEditor(std::shared_ptr<const GameRules> rules, DeveloperTools& tools)
    : rules(std::move(rules)), bot(tools) {
    tools.Extras.push_back({"Editor", [this](const PlayedLevel& level) { Edit(level); }});
}

void DeveloperEditor::Begin(LevelPlayer& player, IBrixMetaGame& host, const std::string& folder,
                            std::function<void()> closed) {
    editor.emplace(rules);
    if (!folder.empty() && !editor->SetFolder(folder)) throw std::invalid_argument("There is no folder " + folder);
    const auto leave = [this, closed = std::move(closed)] { editor->IsTried ? goOn() : closed(); };
    player.Begin(host, leave, [this](Match3Service& service, IMatch3SessionsController& sessions) {
        service.host.feedback.LogsVibration = true;
        goOn = [this, &service, &sessions] { OpenEditor(*editor, service, sessions); };
        goOn();
    });
}

void DeveloperEditor::Edit(const PlayedLevel& level) {
    const bool isInWork = editor && editor->LevelUid() == level.levelUid;
    if (!editor) editor.emplace(rules);
    if (!isInWork) editor->Take(level.levelUid, level.game.OriginData());
    OpenEditor(*editor, level.service, level.sessions);
}

} // namespace Puzzle::Match3
