#include "engine/content/RegisterEngine.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/content/JsonFields.h"
#include "engine/drawing/Atlas.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Shader.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteMask.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/motion/Animator.h"
#include "engine/scene/Scenes.h"
#include "engine/sound/SoundClip.h"
#include "engine/sound/SoundSource.h"
#include "engine/text/Text.h"
#include "engine/ui/Build.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/DropDown.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"
#include "engine/ui/TextField.h"

namespace Engine {

namespace {

Base::Result<std::shared_ptr<void>> LoadSound(const std::string&, const std::string& path) {
    if (!Files::Exists(path)) return std::shared_ptr<void>();
    std::shared_ptr<void> clip = SoundClip::Load(path);
    if (!clip) return Base::Error{"This is no sound that can be played", {}};
    return clip;
}

void RegisterSound(Content& content) {
    content.components.Add<SoundSource>();
    content.AddKind<SoundClip>({"sounds", ".wav", LoadSound});
}

/// Stand-ins of animators play whatever they are asked for; the marks of the field tell what else flows wait for.
void AddClips(SceneObject& object, const std::string&, const Base::FieldMarks& marks) {
    for (const std::string& clip : Base::Split(marks.clips ? marks.clips : "", ",")) {
        const auto parts = Base::Split(Base::Trim(clip), " ");
        const auto seconds = parts.size() > 1 ? Base::ParseNumber<float>(parts[1]) : std::nullopt;
        if (!parts[0].empty())
            object.Get<Animator>()->AddStandInClip(parts[0], seconds.value_or(0.5f),
                                                   parts.size() > 2 ? parts[2] : std::string());
    }
}

void RegisterMotion(Content& content) {
    content.components.Add<Animator, ClipPlayer>();
    content.AddRecords<Clip>("clips");
    content.AddRecords<AnimatorPlan>("animators");
    content.standIns.SetLook<Animator>({.dress = AddClips});
}

Base::Result<std::shared_ptr<void>> LoadTexture(const std::string& address, std::string path) {
    if (!Files::Exists(path)) path = path.substr(0, path.rfind('.')) + ".jpg";
    if (!Files::Exists(path)) return std::shared_ptr<void>();
    auto picture = LoadPicture(path);
    if (!picture) return picture.GetError();
    (*picture)->name = address;
    return std::shared_ptr<void>(std::move(*picture));
}

Base::Result<std::shared_ptr<void>> LoadAtlas(const std::string&, const std::string& path) {
    if (!Files::Exists(path)) return std::shared_ptr<void>();
    auto atlas = Atlas::Load(path);
    if (!atlas) return atlas.GetError();
    return std::shared_ptr<void>(std::make_shared<Atlas>(std::move(*atlas)));
}

/// "ui/Coin" is the sprite "Coin" of the atlas "ui".
Base::Result<std::shared_ptr<void>> LoadSprite(Content& content, const std::string& address) {
    const auto slash = address.rfind('/');
    if (slash == address.npos) return std::shared_ptr<void>();
    const std::string atlasName = address.substr(0, slash), name = address.substr(slash + 1);
    if (!content.AtlasRequested.HasHandlers()) {
        const auto atlas = content.Load<Atlas>(atlasName);
        return std::shared_ptr<void>(atlas ? atlas->Find(name) : nullptr);
    }
    auto sprite = std::make_shared<Sprite>();
    sprite->name = name;
    content.AtlasRequested.Raise(atlasName, [&content, sprite, name](const std::shared_ptr<Atlas>& atlas) {
        const auto found = atlas ? atlas->Find(name) : nullptr;
        if (!found) return;
        *sprite = *found;
        content.SpritesChanged.Raise();
    });
    return std::shared_ptr<void>(std::move(sprite));
}

/// The name of a shader, and what it is told: {"shader": "Sprite", "_Color": "#ff0000"}.
Base::Result<std::shared_ptr<void>> LoadMaterial(Content& content, const std::string& path) {
    const auto text = Files::Read(path);
    if (!text) return std::shared_ptr<void>();
    const auto json = Json::Parse(*text);
    if (!json) return json.GetError();
    auto material = std::make_shared<Material>((*json)["shader"].Text("Sprite"));
    material->queue = static_cast<int>((*json)["queue"].Integer(material->queue));
    for (auto& [name, value] : json->Members()) {
        if (name == "shader" || name == "queue") continue;
        const Shader::Property* property = material->GetShader().Find(name);
        Base::Color color;
        Base::Result<> read;
        if (!property)
            read = Base::Error{"the shader knows no " + name, "line " + std::to_string(value.line)};
        else if (property->isTexture)
            material->SetTexture(name, content.Load<Texture>(value.Text()));
        else if (property->isKeyword)
            material->SetKeyword(name, value.Bool());
        else if (value.IsNumber())
            material->SetFloat(name, static_cast<float>(value.Real()));
        else if ((read = FromJson(value, color)))
            material->SetColor(name, color);
        if (!read) content.Report(read.GetError().Within(path));
    }
    return std::shared_ptr<void>(std::move(material));
}

void RegisterDrawing(Content& content) {
    content.components.Add<Camera, SpriteRenderer, SpriteMask, SortingGroup>();
    content.AddKind<Texture>({"pictures", ".png", LoadTexture});
    content.AddKind<Atlas>({"art", ".json", LoadAtlas});
    content.AddKind<Sprite>({"art", "", [&content](auto& address, auto&) { return LoadSprite(content, address); }});
    content.AddKind<Material>(
        {"materials", ".json", [&content](auto&, auto& path) { return LoadMaterial(content, path); }});
}

// --- how the parts of the UI look while nobody has designed them

void AddLabel(SceneObject& object, const std::string& text, float size, Base::Color color) {
    Text& label = AddChild<Text>(object, "Label", {});
    label.Rectangle().Stretch();
    label.SetText(text);
    label.SetFontSize(size);
    label.SetColor(color);
    label.takesTouches = false;
}

/// A plain box that says what it is.
auto Labelled(Base::Color color) {
    return [color](SceneObject& object, const std::string& label, const Base::FieldMarks&) {
        if (!object.Get<Graphic>()) object.Add<Image>().SetColor(color);
        if (!object.GetBelow<Text>()) AddLabel(object, label, 32, Base::Color::White);
    };
}

void DressText(SceneObject& object, const std::string& label, const Base::FieldMarks&) {
    Text& text = *object.Get<Text>();
    text.SetText(label);
    text.SetFontSize(36);
    text.SetColor({0.2f, 0.2f, 0.25f, 1});
}

void DressImage(SceneObject& object, const std::string&, const Base::FieldMarks&) {
    object.Get<Image>()->SetColor({0.85f, 0.8f, 0.7f, 1});
}

void DressEmpty(SceneObject& object, const std::string& label, const Base::FieldMarks&) {
    AddLabel(object, label, 24, {0.5f, 0.5f, 0.55f, 1});
}

void RegisterUi(Content& content) {
    content.components.Add<RectTransform, Canvas, HitTester, CanvasGroup, Mask, Image, TextureImage, TouchArea, Text>();
    content.components.Add<Button, Toggle, ToggleGroup, Slider, TextField, DropDown, ScrollView>();
    content.components.Add<RowLayout, ColumnLayout, GridLayout, LayoutElement, SizeFitter, AspectFitter>();

    StandIns& standIns = content.standIns;
    standIns.emptyLook = {{220, 60}, DressEmpty};
    standIns.SetLook<RectTransform>({});
    standIns.SetLook<Graphic>({{160, 160}});
    standIns.SetLook<Image>({{160, 160}, DressImage});
    standIns.SetLook<Text>({{320, 60}, DressText});
    standIns.SetLook<ScrollView>({{600, 400}});
    standIns.SetLook<Control>({{320, 110}, Labelled({0.25f, 0.55f, 0.85f, 1})});

    content.SpritesChanged
        .Subscribe([] {
            for (Graphic* graphic : App().scenes.FindAll<Graphic>(Inactive::Too)) graphic->Redraw();
        })
        .Release();
}

} // namespace

void RegisterEngine(Content& content) {
    RegisterUi(content);
    RegisterDrawing(content);
    RegisterSound(content);
    RegisterMotion(content);
}

} // namespace Engine
