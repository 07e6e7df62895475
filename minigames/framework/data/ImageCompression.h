#pragma once

#include "minigames/framework/data/DataWriter.h"

#include <array>

namespace Engine {
class Texture;
}

namespace QuonMinigames::ImageCompression {

/// Values of one colour channel, row by row from the bottom up.
using Plane = std::vector<std::uint8_t>;
using Planes = std::array<Plane, 3>;

/// Picture that a craft saves, with colours and alpha in separate planes. It is either ready for use, or packed to be
/// stored.
class Image final : public DataWorking::IDataObject {
public:
    enum class State : std::uint8_t { Unknown, ReadyUnpacked, Packed };

    Image() = default;
    /// The texture can be a render target, too.
    explicit Image(const Engine::Texture& texture);

    State CurrentState() const;
    std::size_t PackedDataSize() const { return packedData.size() + packedAlphaData.size(); }
    /// Change between both states, without any loss.
    void Compress();
    void Decompress();
    std::shared_ptr<Engine::Texture> GetTexture() const;
    /// Returns the given texture in the size of this picture, divided by `downScale`.
    std::shared_ptr<Engine::Texture> GetDownscaled(const Engine::Texture& texture, int downScale) const;

    /// Read and write the packed state only.
    void Read(DataWorking::DataReader& reader) override;
    void Write(DataWorking::DataWriter& writer) const override;

private:
    int width = 0, height = 0;
    Planes data;
    Plane alphaData;
    std::vector<std::uint8_t> packedData, packedAlphaData;
};

/// Compresses the planes of blue, green and red with a small loss: wavelets of six sizes with rounded values replace
/// the pixels. Width and height must be multiples of 64.
std::vector<std::uint8_t> Compress(const Planes& bgr, int width, int height);
/// Throws std::out_of_range if the data end too soon.
Planes Decompress(const std::vector<std::uint8_t>& compressed, int width, int height);

} // namespace QuonMinigames::ImageCompression
