#include "engine/draw/pixels.h"

#include <fmt/format.h>
#include <jpeglib.h>

#include <jerror.h>  // Has to be included after jpeglib.h.
#include <png.h>

#include <algorithm>
#include <csetjmp>
#include <cstring>
#include <memory>

#include "base/error.h"
#include "engine/draw/image_file.h"
#include "engine/draw/jpeg.h"

namespace Engine {
namespace {

// Some images come from other players. Without a limit, a small file could use up all the memory (a decompression
// bomb).
constexpr int maxSide = 8192;

std::pair<int, int> CheckSize(uint32_t width, uint32_t height, std::string_view name) {
  if (width == 0 || height == 0 || width > maxSide || height > maxSide) {
    throw Error(
        fmt::format("Image \"{}\" has {} x {} pixels, expected 1 to {} on each side.", name, width, height, maxSide));
  }
  return {int(width), int(height)};
}

// Decodes a PNG file. If `size` isn't null, only sets the size and doesn't decode the image.
Pixels UnpackPng(std::string_view file, std::string_view name, std::pair<int, int>* size) {
  png_image image = {};
  image.version = PNG_IMAGE_VERSION;
  std::unique_ptr<png_image, void (*)(png_image*)> cleanup(&image, png_image_free);
  auto fail = [&] { return Error(fmt::format("Can't decode the PNG image \"{}\": {}.", name, image.message)); };
  if (!png_image_begin_read_from_memory(&image, file.data(), file.size())) throw fail();
  std::pair<int, int> dimensions = CheckSize(image.width, image.height, name);
  if (size) {
    *size = dimensions;
    return {};
  }
  Pixels pixels(dimensions.first, dimensions.second);
  image.format = PNG_FORMAT_RGBA;
  if (!png_image_finish_read(&image, nullptr, pixels.Data.data(), 0, nullptr)) throw fail();
  return pixels;
}

struct JpegErrors {
  jpeg_error_mgr base;
  std::jmp_buf returnPoint;
  char message[JMSG_LENGTH_MAX];

  static void Exit(j_common_ptr info) {
    auto* errors = reinterpret_cast<JpegErrors*>(info->err);
    info->err->format_message(info, errors->message);
    std::longjmp(errors->returnPoint, 1);
  }
  jpeg_error_mgr* Install() {
    jpeg_std_error(&base);
    base.error_exit = Exit;
    base.output_message = [](j_common_ptr) {};
    base.emit_message = [](j_common_ptr info, int) {
      // Reject truncated files, because the missing part of the image would be grey.
      if (info->err->msg_code == JWRN_JPEG_EOF) Exit(info);
    };
    return &base;
  }
};

// Decodes a JPEG file, and halves the size of the image `halvings` times (at most 3). If `size` isn't null, only sets
// the size and doesn't decode the image.
//
// The library reports errors with longjmp, which doesn't call destructors. So don't create objects with a destructor
// between setjmp and calls to the library.
Pixels UnpackJpeg(std::string_view file, std::string_view name, int halvings, std::pair<int, int>* size) {
  jpeg_decompress_struct jpeg;
  JpegErrors errors;
  jpeg.err = errors.Install();
  jpeg_create_decompress(&jpeg);
  std::unique_ptr<jpeg_decompress_struct, void (*)(jpeg_decompress_struct*)> cleanup(&jpeg, jpeg_destroy_decompress);
  if (setjmp(errors.returnPoint))
    throw Error(fmt::format("Can't decode the JPEG image \"{}\": {}.", name, errors.message));
  jpeg_mem_src(&jpeg, reinterpret_cast<const unsigned char*>(file.data()), file.size());
  jpeg_read_header(&jpeg, TRUE);
  jpeg.out_color_space = JCS_EXT_RGBA;

  std::pair<int, int> dimensions = CheckSize(jpeg.image_width, jpeg.image_height, name);
  if (size) {
    *size = dimensions;
    return {};
  }
  jpeg.scale_denom = 1u << std::min(halvings, 3);  // The library can halve an image up to three times.
  jpeg_calc_output_dimensions(&jpeg);
  Pixels pixels(int(jpeg.output_width), int(jpeg.output_height));
  // Errors have to return to this point from now on, so that `pixels` is destroyed.
  if (setjmp(errors.returnPoint))
    throw Error(fmt::format("Can't decode the JPEG image \"{}\": {}.", name, errors.message));
  jpeg_start_decompress(&jpeg);
  while (jpeg.output_scanline < jpeg.output_height) {
    uint8_t* row = pixels.At(0, int(jpeg.output_scanline));
    jpeg_read_scanlines(&jpeg, &row, 1);
  }
  jpeg_finish_decompress(&jpeg);
  return pixels;
}

}  // namespace

Pixels Downsample(const Pixels& pixels) {
  Pixels half((pixels.Width + 1) / 2, (pixels.Height + 1) / 2);
  for (int y = 0; y < half.Height; ++y) {
    int lowerRow = std::min(2 * y + 1, pixels.Height - 1);
    for (int x = 0; x < half.Width; ++x) {
      int rightColumn = std::min(2 * x + 1, pixels.Width - 1);
      const uint8_t* sources[] = {pixels.At(2 * x, 2 * y), pixels.At(rightColumn, 2 * y), pixels.At(2 * x, lowerRow),
                                  pixels.At(rightColumn, lowerRow)};
      for (size_t channel = 0; channel < 4; ++channel)
        half.At(x, y)[channel] =
            uint8_t((sources[0][channel] + sources[1][channel] + sources[2][channel] + sources[3][channel] + 2) / 4);
    }
  }
  return half;
}

void MultiplyAlpha(Pixels& pixels) {
  for (size_t i = 0; i < pixels.Data.size(); i += 4) {
    unsigned alpha = pixels.Data[i + 3];
    if (alpha == 255) continue;
    for (size_t channel = 0; channel < 3; ++channel)
      pixels.Data[i + channel] = uint8_t((pixels.Data[i + channel] * alpha + 127) / 255);
  }
}

bool IsJpeg(std::string_view file) { return file.starts_with("\xff\xd8"); }

Pixels DecodeJpeg(std::string_view file, std::string_view name, int halvings) {
  return UnpackJpeg(file, name, halvings, nullptr);
}

// Decodes a PNG or JPEG file. If `size` isn't null, only sets the size and doesn't decode the image.
static Pixels Decode(std::string_view file, std::string_view name, std::pair<int, int>* size) {
  if (file.starts_with("\x89PNG")) return UnpackPng(file, name, size);
  if (IsJpeg(file)) return UnpackJpeg(file, name, 0, size);
  throw Error(fmt::format("Image \"{}\" is neither a PNG nor a JPEG.", name));
}

Pixels DecodeImage(std::string_view file, std::string_view name) { return Decode(file, name, nullptr); }

std::pair<int, int> ImageSize(std::string_view file, std::string_view name) {
  std::pair<int, int> size;
  Decode(file, name, &size);
  return size;
}

std::string EncodePng(const Pixels& pixels) {
  png_image image = {};
  image.version = PNG_IMAGE_VERSION;
  image.width = uint32_t(pixels.Width);
  image.height = uint32_t(pixels.Height);
  image.format = PNG_FORMAT_RGBA;
  image.flags = PNG_IMAGE_FLAG_FAST;
  std::string file(PNG_IMAGE_PNG_SIZE_MAX(image), '\0');
  png_alloc_size_t size = file.size();
  if (!png_image_write_to_memory(&image, file.data(), &size, 0, pixels.Data.data(), 0, nullptr)) {
    throw Error(fmt::format("Can't encode a PNG of {} x {} pixels: {}.", pixels.Width, pixels.Height, image.message));
  }
  file.resize(size);
  return file;
}

std::string EncodeJpeg(const Pixels& pixels, int quality) {
  jpeg_compress_struct jpeg;
  JpegErrors errors;
  jpeg.err = errors.Install();
  jpeg_create_compress(&jpeg);
  std::unique_ptr<jpeg_compress_struct, void (*)(jpeg_compress_struct*)> cleanup(&jpeg, jpeg_destroy_compress);
  unsigned char* bytes = nullptr;
  unsigned long size = 0;
  if (setjmp(errors.returnPoint)) {
    free(bytes);
    throw Error(fmt::format("Can't encode a JPEG: {}.", errors.message));
  }
  jpeg_mem_dest(&jpeg, &bytes, &size);
  jpeg.image_width = JDIMENSION(pixels.Width);
  jpeg.image_height = JDIMENSION(pixels.Height);
  jpeg.input_components = 4;
  jpeg.in_color_space = JCS_EXT_RGBA;
  jpeg_set_defaults(&jpeg);
  jpeg_set_quality(&jpeg, quality, TRUE);
  jpeg_start_compress(&jpeg, TRUE);
  while (jpeg.next_scanline < jpeg.image_height) {
    auto* row = const_cast<uint8_t*>(pixels.At(0, int(jpeg.next_scanline)));
    jpeg_write_scanlines(&jpeg, &row, 1);
  }
  jpeg_finish_compress(&jpeg);
  std::string file(reinterpret_cast<char*>(bytes), size);
  free(bytes);
  return file;
}

}  // namespace Engine
