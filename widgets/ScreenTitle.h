#pragma once

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Engine {
class Text;
}

namespace Dodi {

/// Title of a screen. Its letters stand on a small arch, and pop up one after the other.
class ScreenTitleLocalize final : public Engine::Component {
public:
    /// Sets the title: a key of the translations, or a plain text if isUsingTermInsteadText is false. "{0}" in it is
    /// replaced by the translation of `name`.
    void Localize(std::string title, std::string name = "");

    /// Hides the letters until PlayAppearAnimation().
    void PrepareAppearAnimation();
    Engine::Tween PlayAppearAnimation();
    /// Returns the length of the animation in seconds. Call PrepareAppearAnimation() first.
    float AppearTime() const { return static_cast<float>(playSequence.Duration()); }

    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override;
    void Disabled() override;

private:
    void ApplyLocalization();
    void Build();
    void AddLetters(Engine::Text& text, float middleShift);

    bool isUsingTermInsteadText = true; // the title is titleTerm, a key of the translations; else it is titleText
    bool localizeText = false;          // titleText is such a key, too, but gets no termSuffix
    std::string titleTerm, titleText, termSuffix, soundAppear;
    std::vector<Engine::Ref<Engine::Text>> titleTexts; // copies of the title on top of each other
    std::vector<std::string> conflictChars{"!"};       // thin last letters: the middle of the arch is shifted
    float warpPower = 9, rotatePower = 4.5f;

    Engine::Sequence playSequence;
    std::string titleName, builtText;
    Base::Connection languageChange;
};

} // namespace Dodi
