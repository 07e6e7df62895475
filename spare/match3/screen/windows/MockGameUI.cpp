/*
 * Creates the scene objects behind the mock panels.
 */
#include "spare/match3/screen/windows/MockGameUI.h"

#include "engine/app/Application.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/RectTransform.h"

namespace Puzzle::Match3 {

template <class Panel>
MockPanel<Panel>::MockPanel() : root(&Engine::App().scenes.Add("MockPanel")) {
    root->template Add<Engine::RectTransform>();
}

MockBoosterPanel::Item::Item() : root(&Engine::App().scenes.Add("MockBoosterItem")) {}

// The constructor is defined only in this file, so each panel type that uses MockPanel needs a
// line here to link.
template class MockPanel<IGoalsPanel>;
template class MockPanel<IBoostersPanelControl>;

} // namespace Puzzle::Match3
