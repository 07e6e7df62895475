/*
 * Composes a title from translations, writes it to the stacked texts and animates its letters.
 * Enabling and each change of language compose it again from the stored key or text and the stored
 * name. The animation is a sequence built for the text shown at that moment; preparing builds it
 * and holds it paused, and playing reuses it unless the text has changed since.
 */
#include "widgets/ScreenTitle.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Languages.h"
#include "engine/text/LetterMoves.h"
#include "engine/text/Text.h"
#include "widgets/Effects.h"

#include <algorithm>

namespace Dodi {

using Engine::App;
using Engine::Text;

void ScreenTitleLocalize::Localize(std::string title, std::string name) {
    titleName = std::move(name);
    // The key is stored before it is translated, so that a change of language can translate it
    // anew.
    if (isUsingTermInsteadText) titleTerm = title;
    if (isUsingTermInsteadText || localizeText) title = Engine::Translate(title);
    if (!titleName.empty()) title = Base::Format(title, Engine::Translate(titleName));
    // Added after formatting, so braces in the suffix stay as they are.
    if (isUsingTermInsteadText) title += termSuffix;
    for (const auto& text : titleTexts) text->SetText(title);
}

void ScreenTitleLocalize::ApplyLocalization() {
    if (const std::string& title = isUsingTermInsteadText ? titleTerm : titleText; !title.empty())
        Localize(title, titleName);
}

void ScreenTitleLocalize::Enabled() {
    ApplyLocalization();
    languageChange = App().languages.Changed.Subscribe([this] { ApplyLocalization(); });
}

void ScreenTitleLocalize::Disabled() {
    languageChange.Disconnect();
    playSequence.CompleteAll(); // shows all letters
}

void ScreenTitleLocalize::PrepareAppearAnimation() {
    if (playSequence.IsPlaying()) return;
    Build();
    playSequence.Pause();
}

Engine::Tween ScreenTitleLocalize::PlayAppearAnimation() {
    if (titleTexts.empty()) return {};
    // The pops address letters by index, so a changed text needs a new sequence.
    if (!playSequence || titleTexts.front()->GetText() != builtText) Build();
    playSequence.Play();
    PlaySound(soundAppear);
    return playSequence;
}

void ScreenTitleLocalize::Build() {
    playSequence.Kill();
    playSequence = Engine::NewSequence();
    playSequence.TieTo(Object());
    if (titleTexts.empty()) return;
    builtText = titleTexts.front()->GetText();
    if (titleTexts.front()->Letters().empty()) Engine::Log::Warning("titleTexts[0].textInfo.characterCount is 0");
    const auto isLast = [this](const std::string& letter) { return builtText.ends_with(letter); };
    // For 5 letters the middle lies at index (5 - 0.9) / 2 = 2.05, or at (5 - 2) / 2 = 1.5 if the
    // title ends with one of conflictChars.
    const float middleShift = std::ranges::any_of(conflictChars, isLast) ? 2 : 0.9f;
    for (const auto& text : titleTexts) AddLetters(*text, middleShift);
}

void ScreenTitleLocalize::AddLetters(Text& text, float middleShift) {
    constexpr float Start = 0.35f, Step = 0.048f, PopTime = 0.24f; // seconds
    text.ResetPoses();
    const auto& letters = text.Letters();
    // Starts anew for each text, so the copies pop together. Invisible letters take no time.
    float time = Start;
    for (std::size_t i = 0; i < letters.size(); ++i) {
        if (!letters[i].isVisible) continue;
        const Engine::TextLine& line = text.Layout().lines[static_cast<std::size_t>(letters[i].line)];
        const auto count = static_cast<float>(line.letterCount);
        const float fromMiddle =
            static_cast<float>(i) - static_cast<float>(line.firstLetter) - (count - middleShift) / 2;
        // Grows with the square of the distance, separately for each line. The first of 5 letters
        // is 2.05 from the middle: its bend is 0.84, which lowers it by 7.6 at a warpPower of 9.
        // Letters on the two sides of the middle turn in opposite directions.
        const float bend = fromMiddle * fromMiddle / count;
        text.SetPose(i, {.offset = {0, -warpPower * bend}, .rotation = std::copysign(bend, -fromMiddle) * rotatePower});
        InsertLetterPop(playSequence, time, text, i, PopTime);
        time += Step;
    }
}

void ScreenTitleLocalize::Describe(Base::Fields& f) {
    FIELDS(f, isUsingTermInsteadText, titleTerm, titleText, termSuffix, localizeText, titleTexts, conflictChars, warpPower,
           rotatePower, soundAppear);
}

} // namespace Dodi
