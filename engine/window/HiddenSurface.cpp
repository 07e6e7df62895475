#include "engine/window/Surface.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GLES3/gl3.h>

#include <stdexcept>

namespace Engine {

namespace {

/// Graphics context without a window. Mesa's software driver offers one everywhere.
class HiddenSurface final : public Surface {
public:
    HiddenSurface() {
        const auto getDisplay =
            reinterpret_cast<PFNEGLGETPLATFORMDISPLAYEXTPROC>(eglGetProcAddress("eglGetPlatformDisplayEXT"));
        if (getDisplay) display = getDisplay(EGL_PLATFORM_SURFACELESS_MESA, nullptr, nullptr);
        if (!eglInitialize(display, nullptr, nullptr)) Fail();
        eglBindAPI(EGL_OPENGL_ES_API);
        constexpr EGLint wanted[] = {EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT,
                                     EGL_NONE};
        EGLConfig config = nullptr;
        EGLint count = 0;
        eglChooseConfig(display, wanted, &config, 1, &count);
        constexpr EGLint version[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_NONE};
        context = eglCreateContext(display, config, EGL_NO_CONTEXT, version);
        if (!eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context)) Fail();
    }
    ~HiddenSurface() override {
        eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
        eglDestroyContext(display, context); // the display is shared by the whole program
    }

    /// Waits until the frame is drawn. Otherwise the driver would store more and more commands, since no display waits
    /// for them.
    void Show(GraphicsDevice&) override { glFinish(); }

private:
    [[noreturn]] static void Fail() {
        throw std::runtime_error("There is neither a display nor a graphics driver that works without one; Debian has "
                                 "such a driver in libegl-mesa0 and libgl1-mesa-dri");
    }

    EGLDisplay display = EGL_NO_DISPLAY;
    EGLContext context = EGL_NO_CONTEXT;
};

} // namespace

std::unique_ptr<Surface> MakeHiddenSurface() { return std::make_unique<HiddenSurface>(); }

} // namespace Engine
