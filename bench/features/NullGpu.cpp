/*
 * Defines OpenGL ES functions in the program itself, so that calls end here instead of in the
 * driver. Those that draw, allocate or copy do nothing, while compiling and linking shaders is
 * passed on to the driver. The time of these two is summed, so that a benchmark can subtract it
 * from its own.
 */
#include "bench/features/NullGpu.h"

#include <GLES3/gl3.h>

#include <chrono>
#include <dlfcn.h>

namespace {

// Never reset, so callers take the difference of two readings.
double milliseconds = 0;

/// Calls the driver's own function, which is hidden by the one of this program, and adds up its time.
template <class... Args>
void CallDriver(const char* name, Args... args) {
    const auto start = std::chrono::steady_clock::now();
    // RTLD_NEXT searches the libraries after this program, which finds the driver's function; a
    // plain call would end in the wrapper again. The argument types must match the driver's
    // signature exactly, because the cast is built from them.
    reinterpret_cast<void (*)(Args...)>(dlsym(RTLD_NEXT, name))(args...);
    milliseconds += std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

} // namespace

double ShaderMilliseconds() { return milliseconds; }

extern "C" {

void glCompileShader(GLuint shader) { CallDriver("glCompileShader", shader); }
void glLinkProgram(GLuint program) { CallDriver("glLinkProgram", program); }

void glBlitFramebuffer(GLint, GLint, GLint, GLint, GLint, GLint, GLint, GLint, GLbitfield, GLenum) {}
void glBufferData(GLenum, GLsizeiptr, const void*, GLenum) {}
// Zero would mean an error here, so the complete status has to be returned for callers that check
// it.
GLenum glCheckFramebufferStatus(GLenum) { return GL_FRAMEBUFFER_COMPLETE; }
void glClear(GLbitfield) {}
void glCompressedTexSubImage2D(GLenum, GLint, GLint, GLint, GLsizei, GLsizei, GLenum, GLsizei, const void*) {}
void glCopyTexSubImage2D(GLenum, GLint, GLint, GLint, GLint, GLint, GLsizei, GLsizei) {}
void glDrawElements(GLenum, GLsizei, GLenum, const void*) {}
void glGenerateMipmap(GLenum) {}
void glInvalidateFramebuffer(GLenum, GLsizei, const GLenum*) {}
// Leaves the caller's buffer as it was.
void glReadPixels(GLint, GLint, GLsizei, GLsizei, GLenum, GLenum, void*) {}
void glRenderbufferStorage(GLenum, GLenum, GLsizei, GLsizei) {}
void glRenderbufferStorageMultisample(GLenum, GLsizei, GLenum, GLsizei, GLsizei) {}
void glTexStorage2D(GLenum, GLsizei, GLenum, GLsizei, GLsizei) {}
void glTexSubImage2D(GLenum, GLint, GLint, GLint, GLsizei, GLsizei, GLenum, GLenum, const void*) {}
}
