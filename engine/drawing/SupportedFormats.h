#pragma once

namespace Engine {

/// Writes into the log which pictures with a single channel the graphics chip can draw with, and into.
struct SupportedFormats {
    static void LogSupportedFormats();
    /// `format` as OpenGL numbers them.
    static void LogIsFormatSupported(unsigned format, const char* shortName);
};

} // namespace Engine
