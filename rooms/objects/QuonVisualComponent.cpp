#include "rooms/objects/QuonVisualComponent.h"

#include "base/Text.h"
#include "engine/app/Log.h"
#include "engine/drawing/Texture.h"

namespace Dodi {

namespace {

/// Shows a rendered picture. Its frame gets the pivot of the renderer's first sprite, and `scale` times the width.
void Show(const RenderedSprite& made, Engine::SpriteRenderer* renderer, std::shared_ptr<Engine::Sprite>& first,
          float scale) {
    if (!made.Image || made.Size.x <= 0 || made.ParentRectSize.x <= 0) return;
    if (!renderer) return Engine::Log::Warning("Not found Quon subobject to update");
    const float pixels = float(made.Image->width) / made.Size.x;
    auto sprite = std::make_shared<Engine::Sprite>(made.Image);
    sprite->pixelSize = made.ParentRectSize * pixels;
    sprite->trimmed = (made.Position - made.Size / 2) * pixels;
    if (!first) first = renderer->sprite;
    if (first) {
        sprite->pivot = first->pivot;
        sprite->pixelsPerUnit = sprite->pixelSize.x / (first->Size().x * scale);
    }
    renderer->sprite = std::move(sprite);
}

} // namespace

void QuonVisualComponent::Describe(Base::Fields& f) {
    AnimatedVisualComponent::Describe(f);
    f("textureName", TextureName)("minigameDataResultKey", MinigameDataResultKey);
    FIELDS(f, madePictures, madeScale, preparedPictures);
}

int QuonVisualComponent::GetQuonCountResultRequired() const {
    if (!madePictures.empty()) return static_cast<int>(madePictures.size());
    for (auto& part : subRenderers)
        if (const auto* craft = dynamic_cast<const QuonVisualComponent*>(part.Get()))
            return craft->GetQuonCountResultRequired();
    return 0;
}

void QuonVisualComponent::SetQuonResult(const std::vector<SpritePair>& spritePairs,
                                        const std::map<std::string, std::string>& minigameData) {
    for (auto& part : subRenderers)
        if (auto* craft = dynamic_cast<QuonVisualComponent*>(part.Get()))
            craft->SetQuonResult(spritePairs, minigameData);
    for (std::size_t i = 0; i < std::min(madePictures.size(), spritePairs.size()); ++i) {
        MadePicture& picture = madePictures[i];
        Show(spritePairs[i].Shadow, picture.shadow.Get(), picture.firstShadow, madeScale);
        Show(spritePairs[i].Subject, picture.subject.Get(), picture.firstSubject, madeScale);
    }
    for (std::size_t i = madePictures.size(); i < spritePairs.size() && !madePictures.empty(); ++i)
        Engine::Log::Warning(Base::Format("Not found material for render result index at {0} to update", i));
    for (const PreparedPicture& prepared : preparedPictures) {
        const auto chosen = minigameData.find(Base::Lower(Base::NameOf(prepared.part)));
        if (chosen == minigameData.end() || !prepared.picture) continue;
        const auto number = Base::ParseNumber<std::int32_t>(chosen->second);
        if (number && *number >= 0 && std::size_t(*number) < prepared.sprites.size())
            prepared.picture->sprite = prepared.sprites[std::size_t(*number)];
    }
    readyMarker.SetReady();
}

} // namespace Dodi
