/*
 * Puts the results of a craft on the renderers of a room object. Rendered pictures replace sprites
 * by their index, while prepared sprites are chosen by numbers from the minigame data. The
 * component can contain others of its kind among its `subRenderers`: the count is asked from them
 * if it has no pictures of its own, and results are handed down to them.
 */
#include "rooms/objects/QuonVisualComponent.h"

#include "base/Text.h"
#include "engine/app/Log.h"
#include "engine/drawing/Texture.h"

namespace Dodi {

namespace {

/// Shows a rendered picture. Its frame gets the pivot of the renderer's first sprite, and `scale` times the width.
void Show(const RenderedSprite& rendered, Engine::SpriteRenderer* renderer,
          std::shared_ptr<Engine::Sprite>& templateSprite, float scale) {
    if (!rendered.Image || rendered.Size.x <= 0 || rendered.ParentRectSize.x <= 0) return;
    if (!renderer) return Engine::Log::Warning("Not found Quon subobject to update");
    // Image pixels per unit of the rendered frame. An image 512 wide for a Size of 256 gives 2, so
    // a ParentRectSize 300 wide becomes a sprite frame of 600 pixels.
    const float pixelScale = float(rendered.Image->width) / rendered.Size.x;
    auto sprite = std::make_shared<Engine::Sprite>(rendered.Image);
    sprite->pixelSize = rendered.ParentRectSize * pixelScale;
    sprite->trimmed = (rendered.Position - rendered.Size / 2) * pixelScale;
    // Must be read before the renderer's sprite is replaced, and only once. Otherwise a second
    // result would be measured against the first, and a scale of 1.5 would grow to 2.25.
    if (!templateSprite) templateSprite = renderer->sprite;
    if (templateSprite) {
        sprite->pivot = templateSprite->pivot;
        // A frame of 600 pixels, a template 3 units wide and a scale of 1.5 give 600 / 4.5, about
        // 133 pixels per unit, so the frame is 4.5 units wide.
        sprite->pixelsPerUnit = sprite->pixelSize.x / (templateSprite->Size().x * scale);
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
    // The first nested component decides, even if its answer is 0.
    for (auto& part : subRenderers)
        if (const auto* craftVisual = dynamic_cast<const QuonVisualComponent*>(part.Get()))
            return craftVisual->GetQuonCountResultRequired();
    return 0;
}

void QuonVisualComponent::SetQuonResult(const std::vector<SpritePair>& spritePairs,
                                        const std::map<std::string, std::string>& minigameData) {
    for (auto& part : subRenderers)
        if (auto* craftVisual = dynamic_cast<QuonVisualComponent*>(part.Get()))
            craftVisual->SetQuonResult(spritePairs, minigameData);
    for (std::size_t i = 0; i < std::min(madePictures.size(), spritePairs.size()); ++i) {
        MadePicture& picture = madePictures[i];
        Show(spritePairs[i].Shadow, picture.shadow.Get(), picture.templateShadow, madeScale);
        Show(spritePairs[i].Subject, picture.subject.Get(), picture.templateSubject, madeScale);
    }
    // A component without pictures of its own does not warn, since it may only pass the results
    // on.
    for (std::size_t i = madePictures.size(); i < spritePairs.size() && !madePictures.empty(); ++i)
        Engine::Log::Warning(Base::Format("Not found material for render result index at {0} to update", i));
    for (const PreparedPicture& prepared : preparedPictures) {
        const auto choice = minigameData.find(Base::Lower(Base::NameOf(prepared.part)));
        if (choice == minigameData.end() || !prepared.picture) continue;
        // Text that is no number, or a number outside the list, leaves the present sprite in
        // place.
        const auto index = Base::ParseNumber<std::int32_t>(choice->second);
        if (index && *index >= 0 && std::size_t(*index) < prepared.sprites.size())
            prepared.picture->sprite = prepared.sprites[std::size_t(*index)];
    }
    // Comes last, so that the sprites are already set when the marker turns ready.
    readyMarker.SetReady();
}

} // namespace Dodi
