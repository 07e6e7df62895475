#pragma once

#include "merge/window/Widgets.h"

namespace MergeGame {

/// Shows messages over the board when the player tries something that is not possible. Member of MainWindow, whose
/// template contains its field.
class BoardNotices {
public:
    /// Shows the messages of this game, until it ends or another one is set.
    void Follow(MergeController& newGame);

    void Describe(Base::Fields& f) { FIELDS(f, notices); }

private:
    void Show(Refusal refusal) const;
    void Show(std::string_view label, const std::string& customText = {}, std::function<void()> onHide = {}) const;

    Engine::Ref<MergeController> game;
    Base::Connections connections;
    int levelOfBox = 0;                       // of the box that was tapped last
    Engine::Ref<Engine::SceneObject> notices; // parent of the labels, which have the names of their messages
};

} // namespace MergeGame
