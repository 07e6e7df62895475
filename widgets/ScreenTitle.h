#pragma once

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Engine {
class Text;
}

namespace Dodi {

/// The title of a screen. Its letters pop up one after the other and stand on a small arch.
class ScreenTitleLocalize final : public Engine::Component {
public:
    /// A term, or a text where the designer has chosen texts. "{0}" in it is a name, which is a term as well.
    void Localize(std::string title, std::string name = "");

    /// Hides the letters until the title is to appear.
    void PrepareAppearAnimation();
    Engine::Tween PlayAppearAnimation();
    /// Seconds; of one that is prepared.
    float AppearTime() const { return static_cast<float>(playSequence.Duration()); }

    void Describe(Base::Fields& f) override;

protected:
    void Enabled() override;
    void Disabled() override;

private:
    void ApplyLocalization();
    void Build();
    void AddLetters(Engine::Text& text, float middleShift);

    bool isUsingTermInsteadText = true, localizeText = false;
    std::string titleTerm, titleText, termSuffix, soundAppear;
    std::vector<Engine::Ref<Engine::Text>> titleTexts; // on top of each other
    std::vector<std::string> conflictChars{"!"}; // a thin last letter shifts the middle of the arch
    float warpPower = 9, rotatePower = 4.5f;

    Engine::Sequence playSequence;
    std::string titleName, builtFor;
    Base::Connection languageChange;
};

} // namespace Dodi
