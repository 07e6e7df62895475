/*
 * Lets a developer pick one session of a minigame and start it. Init() must run first, since it
 * stores the config and the callbacks and opens the window that Fill() draws into. Fill() is the
 * single place that works out selectedVariant and builds the buttons; pressing a session button
 * saves its id and calls Fill() again, so the choice travels through the preferences.
 * StartMinigame() then loads the selected session and hands it to the start callback.
 */
#include "spare/minigames/repair/LauncherSessionsScreen.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/files/Preferences.h"

namespace Minigames {

namespace {
/// Preference with the last selection. It is selected again at the next start.
constexpr const char* ChoiceKey = "DropdwnHelper_Minigames.LauncherSessionsScreenSessions";
} // namespace

void LauncherSessionsScreen::Init(std::shared_ptr<const Screws::MinigameConfig> config,
                                  std::function<void()> newOnCancel, StartAction onStart) {
    minigameConfig = std::move(config);
    onCancel = std::move(newOnCancel);
    startAction = std::move(onStart);
    window.emplace("LauncherSessionsScreen", Base::Vector2(), Base::Vector2(900, 1400));
    window->Show(true);
    Fill();
}

void LauncherSessionsScreen::Fill() {
    window->Clear();
    window->AddLine(minigameConfig->displayName);
    window->AddRow({{"Quit",
                     [this] {
                         if (onCancel) onCancel();
                     }},
                    {"Start", [this] { StartMinigame(); }}});
    const auto& sessions = minigameConfig->environments;
    // One key serves whichever minigame is shown, so the saved id may belong to another config.
    // The next two lines handle this.
    selectedVariant = Engine::App().preferences.GetText(ChoiceKey);
    if (selectedVariant.empty() && !sessions.empty()) selectedVariant = sessions.begin()->first;
    // Runs after the default above, so a saved id that is unknown here ends as no selection, not
    // as the first session. StartMinigame() relies on this: a selectedVariant that is not empty is
    // a key of environments.
    if (!sessions.contains(selectedVariant)) selectedVariant.clear(); // the session was removed
    std::vector<Puzzle::Match3::ToolWindow::Button> buttons;
    for (const auto& [id, session] : sessions)
        buttons.push_back({.text = id,
                           .onPressed =
                               [this, id = id] {
                                   // Saved before Fill(), because Fill() reads the selection back
                                   // from the preferences.
                                   Engine::App().preferences.SetText(ChoiceKey, id);
                                   Engine::App().preferences.Save();
                                   Fill();
                               },
                           .isMarked = id == selectedVariant});
    window->AddGrid(buttons, 1);
    window->ShowMarked();
}

void LauncherSessionsScreen::StartMinigame() {
    if (selectedVariant.empty()) return;
    const auto session =
        Engine::App().content.Load<Screws::Task>(minigameConfig->environments.at(selectedVariant).Address());
    // If the session can not be loaded, nothing starts and the window stays as it is.
    if (session && startAction) startAction(session);
}

} // namespace Minigames
