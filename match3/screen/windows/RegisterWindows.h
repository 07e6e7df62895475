#pragma once

namespace Engine {
class ComponentClasses;
class Content;
} // namespace Engine

namespace Puzzle::Match3 {

/// Registers the components of all windows of a level.
void RegisterWindows(Engine::Content& content);

// Called by RegisterWindows(), one function for each file.
void AddStartWindows(Engine::ComponentClasses& classes);
void AddLevelWindows(Engine::ComponentClasses& classes);
void AddOutOfMovesWindows(Engine::ComponentClasses& classes);
void AddEndWindows(Engine::ComponentClasses& classes);
void AddBoosterWindows(Engine::ComponentClasses& classes);
void AddSettingsWindows(Engine::ComponentClasses& classes);
void AddGuideWindows(Engine::ComponentClasses& classes);

} // namespace Puzzle::Match3
