#pragma once

namespace Engine {

/// Logs which texture formats with a single channel the graphics chip can read and draw into.
struct SupportedFormats {
    static void LogSupportedFormats();
    /// `format` is a constant of OpenGL.
    static void LogIsFormatSupported(unsigned format, const char* shortName);
};

} // namespace Engine
