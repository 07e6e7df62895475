/*
 * Builds and shows a tooltip with lines of icons, all with the same factor. ShowFor() looks for a
 * tooltip in the frame of the touched object or copies one into it, Setup() fills it anew, and
 * ShowAt() places it. Lines are kept between uses and only hidden, while their items are destroyed
 * and copied again.
 */
#include "ui/rewards/MultiplyBonusTooltip.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/scene/Copy.h"
#include "sdk/log/CustomDebug.h"
#include "sdk/services/Services.h"
#include "ui/frames/BaseFrame.h"

#include <algorithm>

namespace Dodi {

void MultiplyBonusTooltip::ShowFor(Engine::SceneObject& touched, const RewardInfo& multiplier) {
    const auto* provider = Modules::General::Services::GetService<IMultiplierTooltipContextProvider>();
    const auto context =
        provider ? provider->GetTooltipContextByReward(multiplier.Subtype) : MultiplyBonusTooltipContext();
    const auto original = Engine::App().content.Load<MultiplyBonusTooltip>("ui/MultiplierTooltip");
    const auto* frame = touched.GetAbove<BaseFrame>();
    if (context.icons.empty() || !original || !frame) return;
    // Inactive objects are searched too, so a tooltip left inactive in the frame is filled again
    // instead of getting a second copy.
    auto* tooltip = frame->Object().GetBelow<MultiplyBonusTooltip>(Engine::Inactive::Too);
    if (!tooltip) tooltip = &Engine::Copy(*original, &frame->Object());
    tooltip->Setup(context);
    tooltip->ShowAt(touched);
}

void MultiplyBonusTooltip::Setup(const MultiplyBonusTooltipContext& context) {
    for (auto& line : levelsRoot->Children()) {
        while (line->ChildCount() > 0) line->Child(0).DestroyNow();
        line->SetActive(false);
    }
    const std::string factor = std::to_string(context.multiplier);
    // At least 1, because the index of an icon is divided by it.
    const auto capacity = static_cast<std::size_t>(std::max(lineItemsCapacity, 1));
    // Before the first item is added: AddLine() may copy a line, with all its items.
    while (levelsRoot->ChildCount() * capacity < context.icons.size()) AddLine();
    for (std::size_t i = 0; i < context.icons.size(); ++i) {
        auto& line = levelsRoot->Child(i / capacity);
        line.SetActive(true);
        Engine::Copy(*itemTemplate, &line).Show(context.icons[i], factor);
    }
}

// Without a template, levelsRoot must already have a line to copy.
void MultiplyBonusTooltip::AddLine() const {
    const Engine::SceneObject* original = lineTemplate.Get();
    if (!original) {
        CustomDebug::LogError("The line template of the tooltip is missing");
        original = &levelsRoot->Child(0);
    }
    // Counted before the copy is added, so the name has the index of the new line: the third one
    // is "Line_2".
    const std::size_t count = levelsRoot->ChildCount();
    Engine::Copy(*original, levelsRoot.Get()).SetName(Base::Format("Line_{0}", count));
}

void MultiplyBonusTooltip::Describe(Base::Fields& f) {
    Tooltip::Describe(f);
    f("levelsRoot", levelsRoot, {.child = "Content/levelsRoot"});
    FIELDS(f, lineTemplate, itemTemplate, lineItemsCapacity);
}

} // namespace Dodi
