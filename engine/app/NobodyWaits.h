#pragma once

namespace Engine {

/// While an object of this class exists, Completions may be dropped uncalled without an error, because their receivers
/// are being destroyed, too.
class NobodyWaits {
public:
    NobodyWaits();
    NobodyWaits(const NobodyWaits&) = delete;
    ~NobodyWaits();
};

} // namespace Engine
