/*
 * Makes the window components, the shared widgets and UIConfig known to the engine's content. Each
 * group of windows adds its own classes through an Add...Windows() function, so those classes can
 * stay hidden in the file that defines them, as the settings windows do.
 */
#include "match3/screen/windows/RegisterWindows.h"

#include "engine/content/Content.h"
#include "match3/screen/windows/ScaleObjectAnimation.h"
#include "match3/screen/windows/SettingsItemView.h"
#include "match3/screen/windows/TextGlyphAnimation.h"
#include "match3/screen/windows/UIConfig.h"
#include "match3/screen/windows/UIWindowSorter.h"
#include "widgets/RegisterWidgets.h"

namespace Puzzle::Match3 {

void RegisterWindows(Engine::Content& content) {
    Dodi::RegisterWidgets(content);
    content.components.Add<UIWindowSorter, SettingsItemView, TextGlyphAnimation, ScaleObjectAnimation>();
    content.configs.Add<UIConfig>();
    AddStartWindows(content.components);
    AddLevelWindows(content.components);
    AddOutOfMovesWindows(content.components);
    AddEndWindows(content.components);
    AddBoosterWindows(content.components);
    AddSettingsWindows(content.components);
    AddGuideWindows(content.components);
}

} // namespace Puzzle::Match3
