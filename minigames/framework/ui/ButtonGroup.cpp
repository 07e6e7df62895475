/*
 * Fills a row with copies of one template button, keeps track of the selected one and lets a
 * replaced row slide away. `buttons` and `ids` grow together in Add() and are emptied together in
 * Clear(), so one index means the same object in both, and the click handlers can capture it. The
 * look of a button comes from `CaptionOf`, which is asked again whenever the captions are
 * refreshed, while SetSelection() just animates the marks. Clicks count only while the HidingPart
 * on the same object is shown.
 */
#include "minigames/framework/ui/ButtonGroup.h"

#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/ui/CanvasGroup.h"

#include <algorithm>

namespace QuonMinigames {

void ContentButton::Describe(Base::Fields& f) {
    f("button", button, {.child = "."});
    FIELDS(f, icon, mark, backUnselectedImage, count, free, price, lock);
}

// Remembers whatever the icon shows afterwards, so that SetCaption() can return to it after a
// caption with a picture of its own.
void ContentButton::SetIcon(const std::shared_ptr<Engine::Sprite>& sprite) {
    if (sprite) icon->SetSprite(sprite);
    defaultIcon = icon->GetSprite();
}

// Activates the part that belongs to the terms and deactivates the others. Open and Away match
// none of the four, so no part is left active. An empty text keeps the text that the part already
// has.
void ContentButton::SetCaption(const Caption& value) {
    const std::pair<Terms, Engine::SceneObject*> parts[] = {{Terms::Count, count.Get()},
                                                            {Terms::Free, free.Get()},
                                                            {Terms::Price, price.Get()},
                                                            {Terms::Locked, lock.Get()}};
    for (auto& [terms, part] : parts) {
        if (!part) continue;
        part->SetActive(terms == value.terms);
        if (terms != value.terms) continue;
        if (auto* text = part->GetBelow<Engine::Text>(); text && !value.text.empty()) text->SetText(value.text);
    }
    Object().SetActive(value.terms != Terms::Away);
    icon->SetSprite(value.icon ? value.icon : defaultIcon);
    constexpr Base::Color lockedColor{0.62f, 0.6f, 0.68f, 1};
    icon->SetColor(value.terms == Terms::Locked ? lockedColor : Base::Color::White);
}

void ContentButton::SetSelected(bool value, bool immediately) {
    // The background for unselected buttons runs opposite to the mark and to the icon's own
    // animator.
    for (const auto& [part, isSelected] : {std::pair(mark.Get(), value),
                                           {icon->Object().Get<UIAnimator>(), value},
                                           {backUnselectedImage.Get(), !value}}) {
        if (!part) continue;
        const auto animation = isSelected ? &UIAnimationSet::Select : &UIAnimationSet::Unselect;
        if (immediately)
            part->SetImmediately(animation);
        else
            part->Play(animation);
    }
}

// Hands the old buttons to a temporary row that moves down and is destroyed with them, so this row
// can take new buttons at once.
void ButtonGroup::SlideOut() {
    constexpr float distance = 760, seconds = 0.25f;
    Engine::SceneObject& leavingRow = Object().Parent()->AddChild("Leaving row");
    leavingRow.Add<Engine::RectTransform>();
    leavingRow.Add<Engine::CanvasGroup>().takesTouches = false;
    leavingRow.SetSiblingIndex(Object().SiblingIndex());
    leavingRow.SetPosition(Object().Position());
    for (auto& button : buttons)
        if (button) button->Object().SetParent(&leavingRow, Engine::Keep::World);
    Engine::MoveLocalTo(leavingRow, leavingRow.LocalPosition() - Base::Vector3::Up * distance, seconds)
        .SetEase(Engine::Ease::InQuad);
    leavingRow.DestroyAfter(seconds);
}

void ButtonGroup::Clear() {
    auto& part = *Object().Get<HidingPart>();
    if (!buttons.empty() && part.IsOnScreen()) {
        SlideOut();
        part.HideAtOnce(); // so that the new buttons come up from below
    }
    // Buttons that SlideOut() has moved are no longer below this object. They are spared here and
    // disappear with the leaving row.
    for (auto& button : buttons)
        if (button && button->Object().IsBelow(Object())) button->Object().Destroy();
    buttons.clear();
    ids.clear();
    selection = -1;
}

void ButtonGroup::Add(const std::string& id, const std::shared_ptr<Engine::Sprite>& icon) {
    ContentButton& added = Engine::Copy(*buttonTemplate, row.Get());
    added.SetIcon(icon);
    added.SetSelected(false, true);
    // Read before the id is added, so the index is the place that this button gets in both lists.
    // In a RadioGroup the selection changes before `Clicked` is raised, so listeners already see
    // it.
    connections += added.button->Clicked.Subscribe([this, i = static_cast<int>(ids.size())] {
        if (!CanBePressed()) return;
        if (GroupType == TypeOfGroup::RadioGroup) SetSelection(i);
        Clicked.Raise(i);
    });
    buttons.emplace_back(&added);
    ids.push_back(id);
    RefreshCaptions();
}

int ButtonGroup::IndexOf(const std::string& id) const {
    const auto found = std::ranges::find(ids, id);
    return found == ids.end() ? -1 : static_cast<int>(found - ids.begin());
}

int ButtonGroup::FirstOffered(int index) const {
    const auto isOffered = [](const auto& button) { return button->Object().IsActive(); };
    // As std::size_t a negative index becomes a huge number, so this one comparison rejects -1 as
    // well as an index past the end.
    if (std::size_t(index) < buttons.size() && isOffered(buttons[std::size_t(index)])) return index;
    const auto first = std::ranges::find_if(buttons, isOffered);
    return first == buttons.end() ? -1 : static_cast<int>(first - buttons.begin());
}

// Objects with a price, a lock or the terms Away are passed over. With three open objects and the
// first one selected, the result is 1.
int ButtonGroup::FirstUntried() const {
    using enum ContentButton::Terms;
    for (int i = 0; i < static_cast<int>(ids.size()); ++i) {
        const auto terms = CaptionOf ? CaptionOf(IdOf(i)).terms : Open;
        if (i != selection && terms != Price && terms != Locked && terms != Away) return i;
    }
    return -1;
}

void ButtonGroup::RefreshCaptions() {
    for (std::size_t i = 0; i < ids.size(); ++i)
        buttons[i]->SetCaption(CaptionOf ? CaptionOf(ids[i]) : ContentButton::Caption());
}

void ButtonGroup::PlayAppearance() {
    constexpr float interval = 0.045f, seconds = 0.3f;
    float delay = 0;
    // The third button starts after 2 * 0.045 = 0.09 seconds and reaches its full size at 0.39.
    for (auto& button : buttons) {
        button->Object().SetLocalScale(Base::Vector3::One * 0.4f);
        Engine::ScaleTo(button->Object(), Base::Vector3::One, seconds).SetEase(Engine::Ease::OutBack).SetDelay(delay);
        delay += interval;
    }
}

// An index outside the row, such as -1, fails the range check: going from -1 to 2 just marks
// button 2, going back just unmarks it.
void ButtonGroup::SetSelection(int index, bool immediately) {
    const int previous = std::exchange(selection, index);
    if (previous == index) return;
    if (std::size_t(previous) < buttons.size()) buttons[std::size_t(previous)]->SetSelected(false, immediately);
    if (std::size_t(index) < buttons.size()) buttons[std::size_t(index)]->SetSelected(true, immediately);
}

} // namespace QuonMinigames
