#pragma once

#include "merge/window/Widgets.h"

namespace MergeGame {

/// Says over the board why something that the player wanted did not happen. Its field stands among those of the window.
class BoardNotices {
public:
    /// Until the game ends or another one is shown.
    void Follow(MergeController& newGame);

    void Describe(Base::Fields& f) { FIELDS(f, notices); }

private:
    void Show(Refusal refusal) const;
    void Show(std::string_view label, const std::string& text, std::function<void()> onHide = {}) const;

    Engine::Ref<MergeController> game;
    Base::Connections news;
    int levelOfBox = 0;                       // that was tapped last
    Engine::Ref<Engine::SceneObject> notices; // one for each kind of message, by its name
};

} // namespace MergeGame
