/*
 * Makes an OpenGL ES 3.0 context current on the constructing thread with no surface bound, so
 * drawing has to go to framebuffer objects.
 */
#include "engine/draw/offscreen_context.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>

#include "base/error.h"

namespace Engine {

OffscreenContext::OffscreenContext() {
  auto openDisplay = reinterpret_cast<PFNEGLGETPLATFORMDISPLAYEXTPROC>(eglGetProcAddress("eglGetPlatformDisplayEXT"));
  // Mesa's surfaceless platform needs no display server. Without the extension function, the
  // default display is used.
  display = openDisplay ? openDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr)
                        : eglGetDisplay(EGL_DEFAULT_DISPLAY);
  if (!eglInitialize(display, nullptr, nullptr))
    throw Error("Can't initialise EGL: found neither a graphics card nor a software renderer.");
  // eglCreateContext creates a context for the API bound to this thread, so this comes first.
  eglBindAPI(EGL_OPENGL_ES_API);
  const int configAttributes[] = {EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT, EGL_NONE};
  EGLConfig config = nullptr;
  int count = 0;
  eglChooseConfig(display, configAttributes, &config, 1, &count);
  const int contextAttributes[] = {EGL_CONTEXT_CLIENT_VERSION, 3, EGL_NONE};
  context = eglCreateContext(display, config, EGL_NO_CONTEXT, contextAttributes);
  if (!context || !eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context)) {
    throw Error("Can't create an OpenGL ES 3.0 context for headless rendering.");
  }
}

OffscreenContext::~OffscreenContext() {
  // EGL defers destroying a context while it is current, so release it first.
  eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
  eglDestroyContext(display, context);
}

}  // namespace Engine
