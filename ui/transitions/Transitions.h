#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"
#include "engine/time/Routine.h"
#include "engine/ui/CanvasGroup.h"

#include <string>

namespace Engine {
class RectTransform;
class TermText;
class Text;
} // namespace Engine

namespace Dodi {

class IUISoundManager;
class LoadingTask;

/// Covers the screen while the game behind it is changed: a template "Transitions/<name>".
class TransitionCover final : public Engine::Component {
public:
    using Needs = Engine::Components<Engine::CanvasGroup>;

    float showTime = 0.3f, hideTime = 0.4f; // seconds
    std::string showSoundName;

    /// One of the game's texts; nothing where there is no place for it.
    void SetQuote(const std::string& term) const;
    /// The bar never goes back.
    void SetProgress(float progress, const std::string& caption);
    void Describe(Base::Fields& f) override;

protected:
    void Update() override;

private:
    Engine::Ref<Engine::RectTransform> bar; // as wide as its parent at the end
    Engine::Ref<Engine::Text> text;
    Engine::Ref<Engine::TermText> quote;
    float fillTime = 0.5f; // for all of it
    float shown = 0, target = 0;
};

/// Lets dots come and go behind the text beside it: something is going on.
class LoadingLabelAnimation final : public Engine::Component {
public:
    void Describe(Base::Fields&) override {}

protected:
    void LateUpdate() override;

private:
    float time = 0;
};

/// Shows one cover at a time, above everything else.
class Transitions final {
public:
    explicit Transitions(IUISoundManager& sounds) : sounds(sounds) {}
    Transitions(const Transitions&) = delete;
    ~Transitions();

    /// Until all is covered. Another one that is shown already is replaced.
    Engine::Routine Show(std::string name, float seconds = -1);
    Engine::Routine Hide();
    bool IsShown() const { return bool(cover); }
    void ShowProgress(const LoadingTask& task) const;
    void SetQuote(const std::string& term) const {
        if (cover) cover->SetQuote(term);
    }

private:
    IUISoundManager& sounds;
    Engine::Ref<TransitionCover> cover;
};

} // namespace Dodi
