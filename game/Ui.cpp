/*
 * Builds pictures, labels and a green button from code, each as a child of the given object,
 * placed by its anchored position and returned for further changes. Pictures and labels let
 * touches through, so they can lie on a button without blocking it.
 */
#include "game/Ui.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Sprite.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"

using namespace Engine;
using Base::Vector2;

Image& AddPicture(SceneObject& parent, const std::string& sprite, Vector2 position, Vector2 size) {
    Image& image = AddChild<Image>(parent, sprite, size);
    image.Rectangle().SetAnchoredPosition(position);
    image.SetSprite(App().content.Load<Sprite>(sprite));
    image.SetKind(Image::Kind::Sliced);
    image.takesTouches = false;
    return image;
}

Text& AddLabel(SceneObject& parent, const std::string& text, float size, Vector2 position, Base::Color outline) {
    Text& label = AddChild<Text>(parent, "Text", {900, 200});
    label.Rectangle().SetAnchoredPosition(position);
    label.SetText(text);
    label.SetFontSize(size);
    label.takesTouches = false;
    // The outline is set on the label's own material, so other texts keep theirs.
    label.OwnMaterial().SetColor("_OutlineColor", outline);
    label.OwnMaterial().SetFloat("_OutlineWidth", 0.25f);
    return label;
}

Button& AddGreenButton(SceneObject& parent, const std::string& text, Vector2 position, std::function<void()> clicked) {
    Button& button = AddButton(parent, text, {540, 190}, std::move(clicked));
    // The button's object already has an Image, which gets a new look here instead of a second
    // picture on top.
    auto& background = *button.Object().Get<Image>();
    background.SetSprite(App().content.Load<Sprite>("ui/ButtonGreen"));
    background.SetKind(Image::Kind::Sliced);
    background.Rectangle().SetAnchoredPosition(position);
    AddLabel(button.Object(), text, 84, {0, 10}, {0.12f, 0.36f, 0.07f, 1});
    return button;
}
