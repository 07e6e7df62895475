#pragma once

#include "base/Function.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "minigames/framework/rendering/FinalRenderedResult.h"

#include <vector>

namespace QuonMinigames {

/// Shows finished things as the rooms do, with their shadows below them.
class FinalRenderingResultUIOutput final : public Engine::Component {
public:
    void Show(const std::vector<FinalRenderedResult>& renderedResults);
    /// A picture as it is.
    void Show(std::shared_ptr<Engine::Texture> texture);
    void Hide() { Object().SetActive(false); }

    /// For whoever makes crafts: shows a thing from each of its sides for a moment, above everything, and goes on.
    static void Preview(std::vector<std::vector<FinalRenderedResult>> views, std::function<void()> then = {});

    void Describe(Base::Fields& f) override { FIELDS(f, imageOriginal); }

private:
    Engine::TextureImage& AddImage(std::shared_ptr<Engine::Texture> texture);
    void Clear();

    /// As large as the whole frame in which they were taken. It does not show itself.
    Engine::Ref<Engine::TextureImage> imageOriginal;
    std::vector<Engine::Ref<Engine::TextureImage>> imageInstances;
};

} // namespace QuonMinigames
