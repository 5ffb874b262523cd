// Draws the images defined by the lists in content/pictures, and packs them into one file. See `pack_pictures --help`.
//
// NAME.json contains the offset of each image in NAME.bin, its length in bytes, and its width and height:
// {"Pictures": {"coin": [begin, bytes, width, height]}}. If an image has a border or a non-default pivot or scale,
// more numbers follow: the pivot as fractions of the size from the lower left, the pixels per world unit, and the
// border if there is one. The pixels are RGBA with premultiplied alpha, in rows from top to bottom. They are compressed
// with zstd in consecutive strips of 64 rows.
//
// Rendered drawings are cached in ~/.cache/vyx, or in $XDG_CACHE_HOME/vyx if that is set. Copies of the project share
// them if their builds of this program are identical.

#include <cairo.h>
#include <fmt/format.h>
#include <librsvg/rsvg.h>
#include <unistd.h>
#include <zstd.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <map>
#include <memory>
#include <optional>
#include <sstream>
#include <string_view>

#include "base/digest.h"
#include "base/fields.h"

namespace fs = std::filesystem;

namespace {

constexpr const char* help = R"(Usage: pack_pictures PICTURES ICONS OUT/NAME.json

Draws the images that the lists in the folder PICTURES define, and packs them into OUT/NAME.bin. OUT/NAME.json contains
their positions. ICONS is the folder in which the build collects all icons. content/pictures/README.md explains the
lists. Drawings that have been rendered before are taken from ~/.cache/vyx. Example:

  build/pack_pictures content/pictures build/icons build/test/pictures.json
)";

struct Picture {
  std::string Icon;   // "emoji:coin", "sign:broadsword", or an SVG file in the list's folder.
  int Size = 0;       // Height in pixels, or 0 to use the list's default.
  std::string Color;  // Only for "sign:" icons, which have one colour. Leave them white if the game tints them.
  // Replaces colours in the drawing, for example {"#b5651d": "#8d99ae"}.
  Lib::DbDictionary<std::string, std::string> Colors;
  bool Mirrored = false;
  float OutlineWidth = -1;  // In pixels. Negative to use the list's default. SVG files get no outline.
  double Units = 0;         // Height in world units. If it is 0, 100 pixels are one unit.
  int Border = 0;           // Width of the nine-slice border in pixels.
  FIELDS(Named("icon", Icon), Named("size", Size), Named("color", Color), Named("colors", Colors),
         Named("mirrored", Mirrored), Named("ink", OutlineWidth), Named("units", Units), Named("border", Border))
};

struct PictureList {
  std::string Folder;  // Prefix of all names, such as "Sprites/Items/".
  // The names that the game can use to load each image. "*" stands for the name in the list.
  std::vector<std::string> NamePatterns = {"*"};
  int Size = 128;
  std::string Color = "#fff";
  float OutlineWidth = 0;
  bool Trimmed = false;  // Crops transparent edges. The pivot stays where it was.
  Lib::DbDictionary<std::string, Json> Pictures;
  FIELDS(Named("folder", Folder), Named("as", NamePatterns), Named("size", Size), Named("color", Color),
         Named("ink", OutlineWidth), Named("trimmed", Trimmed), Named("pictures", Pictures))
};

std::string ReadText(const fs::path& path) {
  std::ifstream file(path, std::ios::binary);
  if (!file) throw Error("can't read " + path.string());
  std::ostringstream text;
  text << file.rdbuf();
  return text.str();
}

// Makes a drawing stand out against any background, with a dark outline, light along the upper left edge and a shadow
// at the lower right. `outlineWidth` is the width of the outline, in the drawing's own units.
std::string AddOutline(const std::string& body, float outlineWidth) {
  // Fills the part of the shape that a copy, moved right and down by `offset`, wouldn't cover.
  auto drawEdge = [](float offset, const char* fill, const char* result) {
    return fmt::format(
        "<feOffset in='SourceAlpha' dx='{0}' dy='{0}'/><feGaussianBlur stdDeviation='{1}' result='moved'/>"
        "<feFlood {2}/><feComposite in2='moved' operator='out'/><feComposite in2='SourceAlpha' operator='in' "
        "result='{3}'/>",
        offset, std::abs(offset) * 0.4f, fill, result);
  };
  std::string light = drawEdge(outlineWidth * 0.8f, "flood-color='#fff6c8' flood-opacity='.8'", "light");
  std::string shadow = drawEdge(outlineWidth * -1.4f, "flood-color='#2b1560' flood-opacity='.3'", "shade");
  // The outline is a copy of the shape, enlarged by blurring it and then sharpening the result.
  std::string outline = fmt::format("<feGaussianBlur in='SourceAlpha' stdDeviation='{}'/>", outlineWidth * 0.62f) +
                        "<feComponentTransfer result='swollen'><feFuncA type='linear' slope='14' "
                        "intercept='-.75'/></feComponentTransfer>"
                        "<feFlood flood-color='#2b2140'/><feComposite in2='swollen' operator='in' result='ink'/>";
  return "<filter id='lit' filterUnits='userSpaceOnUse' x='-50%' y='-50%' width='200%' height='200%' "
         "color-interpolation-filters='sRGB'>" +
         light + shadow + outline +
         "<feMerge><feMergeNode in='ink'/><feMergeNode in='SourceGraphic'/><feMergeNode in='shade'/><feMergeNode "
         "in='light'/></feMerge></filter>"
         "<g filter='url(#lit)'>" +
         body + "</g>";
}

// Returns an icon as an SVG document. `outlineWidth` is the width of its outline, as a fraction of the icon's height.
std::string IconSvg(const fs::path& folder, const std::string& icon, const std::string& color, float outlineWidth) {
  size_t colon = icon.find(':');
  std::string collection = icon.substr(0, colon), name = icon.substr(colon + 1);
  if (collection != "emoji" && collection != "sign")
    throw Error("icon \"" + icon + "\": expected emoji:NAME, sign:NAME or FILE.svg");
  fs::path path = folder / collection / (name + ".json");
  if (!fs::exists(path)) throw Error("unknown icon \"" + icon + "\": use tools/icons to find one");
  Json drawing = Json::Parse(ReadText(path), path.string());
  float size = float(drawing["height"].Int()), margin = outlineWidth * size, sizeWithOutline = size + 2 * margin;
  std::string body(drawing["body"].RawText());
  return fmt::format("<svg xmlns=\"http://www.w3.org/2000/svg\" color=\"{0}\" viewBox=\"{1} {1} {2} {2}\">{3}</svg>",
                     color, -margin, sizeWithOutline, outlineWidth > 0 ? AddOutline(body, margin) : body);
}

using Surface = std::unique_ptr<cairo_surface_t, decltype(&cairo_surface_destroy)>;

Surface RenderSvg(const std::string& svg, int height, bool mirrored) {
  GError* error = nullptr;
  auto release = [](RsvgHandle* handle) { g_object_unref(handle); };
  std::unique_ptr<RsvgHandle, decltype(release)> handle(
      rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(svg.data()), svg.size(), &error), release);
  if (!handle) throw Error(std::string("invalid SVG drawing: ") + error->message);

  gboolean hasWidth, hasHeight, hasViewBox;
  RsvgLength unused;
  RsvgRectangle viewBox = {};
  rsvg_handle_get_intrinsic_dimensions(handle.get(), &hasWidth, &unused, &hasHeight, &unused, &hasViewBox, &viewBox);
  if (!hasViewBox || viewBox.height <= 0) throw Error("the drawing has no viewBox");
  int width = std::max(1, int(std::lround(height * viewBox.width / viewBox.height)));

  auto createSurface = [&] {
    return Surface(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height), &cairo_surface_destroy);
  };
  Surface surface = createSurface();
  cairo_t* context = cairo_create(surface.get());
  RsvgRectangle viewport = {0, 0, double(width), double(height)};
  bool isDrawn = rsvg_handle_render_document(handle.get(), context, &viewport, &error);
  cairo_destroy(context);
  if (!isDrawn) throw Error(std::string("can't render the drawing: ") + error->message);
  if (!mirrored) return surface;
  Surface mirroredSurface = createSurface();
  context = cairo_create(mirroredSurface.get());
  cairo_translate(context, width, 0);
  cairo_scale(context, -1, 1);
  cairo_set_source_surface(context, surface.get(), 0, 0);
  cairo_paint(context);
  cairo_destroy(context);
  return mirroredSurface;
}

struct Drawing {
  Surface surface;
  double pivotX = 0.5, pivotY = 0.5;  // The centre before trimming, as fractions of the size from the lower left.
  int Width() const { return cairo_image_surface_get_width(surface.get()); }
  int Height() const { return cairo_image_surface_get_height(surface.get()); }
};

void Trim(Drawing& drawing) {
  cairo_surface_t* original = drawing.surface.get();
  int width = drawing.Width(), height = drawing.Height(), stride = cairo_image_surface_get_stride(original);
  const unsigned char* pixels = cairo_image_surface_get_data(original);
  int left = width, right = 0, top = height, bottom = 0;
  for (int y = 0; y < height; y++) {
    for (int x = 0; x < width; x++) {
      uint32_t pixel;
      std::memcpy(&pixel, pixels + (y * stride) + (x * 4), 4);
      uint32_t alpha = pixel >> 24;
      if (alpha < 3) continue;  // Practically invisible.
      left = std::min(left, x);
      right = std::max(right, x + 1);
      top = std::min(top, y);
      bottom = std::max(bottom, y + 1);
    }
  }
  if (left >= right) throw Error("the drawing is empty");
  Surface trimmed(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, right - left, bottom - top), &cairo_surface_destroy);
  cairo_t* context = cairo_create(trimmed.get());
  cairo_set_source_surface(context, original, -left, -top);
  cairo_paint(context);
  cairo_destroy(context);
  // The pivot stays at the centre of the original drawing.
  drawing.pivotX = ((width / 2.0) - left) / (right - left);
  drawing.pivotY = (bottom - (height / 2.0)) / (bottom - top);
  drawing.surface = std::move(trimmed);
}

// Replaces each pixel with its left or upper neighbour if the difference is invisible, so that gradients compress much
// better.
void FlattenGradients(std::string& pixels, size_t width) {
  auto isAlike = [&](size_t a, size_t b) {
    for (size_t i = 0; i < 4; i++) {
      int valueA = uint8_t(pixels[a + i]), valueB = uint8_t(pixels[b + i]);
      // Fully transparent and fully opaque pixels have to keep their exact alpha.
      bool isClearOrFull = i == 3 && (valueA == 0 || valueA == 255);
      if (std::abs(valueA - valueB) > (isClearOrFull ? 0 : 1)) return false;
    }
    return true;
  };
  size_t rowSize = width * 4;
  // Begin with the second row, because the first one has no upper neighbours.
  for (size_t pixel = rowSize; pixel < pixels.size(); pixel += 4) {
    for (size_t neighbour : {pixel - 4, pixel - rowSize}) {
      if (!isAlike(pixel, neighbour)) continue;
      pixels.replace(pixel, 4, pixels, neighbour, 4);
      break;
    }
  }
}

std::string PackPixels(const Drawing& drawing) {
  constexpr int maxSide = 2032;  // The largest width or height that the game can upload.
  int width = drawing.Width(), height = drawing.Height();
  if (width > maxSide || height > maxSide) {
    throw Error(fmt::format("the image has {} x {} pixels, but each side can have at most {}", width, height, maxSide));
  }
  int stride = cairo_image_surface_get_stride(drawing.surface.get());
  const unsigned char* source = cairo_image_surface_get_data(drawing.surface.get());
  std::string pixels;
  pixels.reserve(size_t(width) * size_t(height) * 4);
  for (int y = 0; y < height; y++) {
    for (int x = 0; x < width; x++) {
      uint32_t pixel;  // ARGB, with alpha in the highest byte. Saved as RGBA.
      std::memcpy(&pixel, source + (y * stride) + (x * 4), 4);
      for (int shift : {16, 8, 0, 24}) pixels += char(pixel >> shift & 255);
    }
  }
  FlattenGradients(pixels, size_t(width));
  constexpr int compressionLevel = 19;
  constexpr size_t rowsPerStrip = 64;  // Strips allow the game to decompress a large image in several threads.
  std::string packed, compressedStrip;
  const size_t stripBytes = rowsPerStrip * size_t(width) * 4;
  for (size_t begin = 0; begin < pixels.size(); begin += stripBytes) {
    size_t bytes = std::min(stripBytes, pixels.size() - begin);
    compressedStrip.resize(ZSTD_compressBound(bytes));
    size_t size =
        ZSTD_compress(compressedStrip.data(), compressedStrip.size(), &pixels[begin], bytes, compressionLevel);
    if (ZSTD_isError(size)) throw Error(std::string("can't compress the image: ") + ZSTD_getErrorName(size));
    packed.append(compressedStrip, 0, size);
  }
  return packed;
}

// Everything that affects how an image looks. Images that look the same are drawn only once.
struct DrawingSpec {
  std::string Svg;
  int Size = 0;
  bool Mirrored = false, Trimmed = false;
  auto operator<=>(const DrawingSpec&) const = default;
};

// A rendered drawing in the format that the game loads.
struct Raster {
  int Width = 0, Height = 0;
  double PivotX = 0.5, PivotY = 0.5;
  std::string Pixels;
  FIELDS(Width, Height, PivotX, PivotY)
};

Raster Rasterize(const DrawingSpec& spec) {
  Drawing drawing{RenderSvg(spec.Svg, spec.Size, spec.Mirrored)};
  if (spec.Trimmed) Trim(drawing);
  return {.Width = drawing.Width(),
          .Height = drawing.Height(),
          .PivotX = drawing.pivotX,
          .PivotY = drawing.pivotY,
          .Pixels = PackPixels(drawing)};
}

// Caches rendered drawings on disk. Each file begins with a digest of the rest, so that incomplete files are detected
// and replaced.
class RasterCache {
public:
  RasterCache() {
    const char *cache = std::getenv("XDG_CACHE_HOME"), *home = std::getenv("HOME");
    if (cache && *cache) folder = fs::path(cache) / "vyx";
    else if (home && *home) folder = fs::path(home) / ".cache/vyx";
  }

  Raster GetOrRender(const DrawingSpec& spec) const {
    std::string input = fmt::format("{} {} {} {} {}", programHash, spec.Size, spec.Mirrored, spec.Trimmed, spec.Svg);
    fs::path path = folder / (MD5::Md5Sum(input) + ".picture");
    std::string text = Read(path);
    if (text.empty()) {
      Raster raster = Rasterize(spec);
      text = WriteRecord(raster).Write() + '\n' + raster.Pixels;
      if (!folder.empty()) Write(path, text);
    }
    // New drawings are parsed as well, so that they have exactly the same pivot as those from the cache.
    size_t line = text.find('\n');
    auto raster = ReadRecord<Raster>(Json::Parse(text.substr(0, line), path.string()));
    raster.Pixels = text.substr(line + 1);
    return raster;
  }

private:
  // Returns an empty string if the file doesn't exist or is incomplete.
  static std::string Read(const fs::path& path) {
    if (!fs::exists(path)) return "";
    std::string text = ReadText(path);
    if (text.size() < digestSize ||
        MD5::Md5Sum(std::string_view(text).substr(digestSize)) != text.substr(0, digestSize))
      return "";
    // Marks the file as used, because tools/run_cached deletes files that haven't been used for a month.
    std::error_code unimportant;
    fs::last_write_time(path, fs::file_time_type::clock::now(), unimportant);
    return text.substr(digestSize);
  }

  void Write(const fs::path& path, const std::string& text) const {
    fs::path unfinished = fmt::format("{}.{}", path.string(), getpid());
    std::error_code error;
    fs::create_directories(folder, error);
    std::ofstream file(unfinished, std::ios::binary);
    file << MD5::Md5Sum(text) << text;
    if (!file.flush()) return;
    fs::rename(unfinished, path, error);
  }

  static constexpr size_t digestSize = 32;
  fs::path folder;
  std::string programHash = MD5::Md5Sum(ReadText("/proc/self/exe"));
};

// A rendered drawing with everything that the game needs to show it. Shared by images that look the same.
struct PackedRaster {
  Raster raster;
  double pixelsPerUnit = 100;
  int border = 0;
  std::optional<size_t> begin = {};  // Offset in the packed file. Unset until the pixels have been written.
};
using Drawings = std::map<DrawingSpec, std::shared_ptr<PackedRaster>>;

struct NamedDrawing {
  std::string name;
  std::shared_ptr<PackedRaster> drawing;
};

// Replaces all colours in a single pass, so that two colours can be swapped.
void Recolor(std::string& svg, const Lib::DbDictionary<std::string, std::string>& colors) {
  for (const auto& [from, to] : colors) {
    if (svg.find(from) == std::string::npos) throw Error("the drawing doesn't contain the colour " + from);
  }
  if (colors.Empty()) return;
  constexpr size_t colorLength = 7;  // "#rrggbb".
  for (size_t position = svg.find('#'); position != std::string::npos; position = svg.find('#', position + 1)) {
    const std::string* replacement = colors.Find(std::string_view(svg).substr(position, colorLength));
    if (replacement) svg.replace(position, colorLength, *replacement);
  }
}

std::vector<NamedDrawing> DrawPictures(const fs::path& path, const fs::path& iconFolder, const RasterCache& cache,
                                       Drawings& drawings) {
  std::vector<NamedDrawing> pictures;
  auto list = ReadRecord<PictureList>(Json::Parse(ReadText(path), path.string()), {.ShouldRejectUnknown = true});
  for (const auto& [name, value] : list.Pictures) {
    try {
      Picture picture;
      if (value.IsText()) picture.Icon = value.Text();
      else ReadRecord(picture, value, {.ShouldRejectUnknown = true});
      int size = picture.Size ? picture.Size : list.Size;
      float outlineWidth = (picture.OutlineWidth >= 0 ? picture.OutlineWidth : list.OutlineWidth) / float(size);
      const std::string& color = picture.Color.empty() ? list.Color : picture.Color;
      bool isFile = picture.Icon.ends_with(".svg");
      std::string svg =
          isFile ? ReadText(path.parent_path() / picture.Icon) : IconSvg(iconFolder, picture.Icon, color, outlineWidth);
      Recolor(svg, picture.Colors);
      DrawingSpec spec{.Svg = svg, .Size = size, .Mirrored = picture.Mirrored, .Trimmed = list.Trimmed};
      auto& drawing = drawings[spec];
      if (!drawing) {
        drawing = std::make_shared<PackedRaster>(cache.GetOrRender(spec));
        if (picture.Units > 0) drawing->pixelsPerUnit = size / picture.Units;
        drawing->border = picture.Border;
      }
      for (std::string fullName : list.NamePatterns) {
        if (size_t star = fullName.find('*'); star != std::string::npos) fullName.replace(star, 1, name);
        pictures.push_back({list.Folder + fullName, drawing});
      }
    } catch (const std::exception& error) {
      throw Error(path.string() + ": " + name + ": " + error.what());
    }
  }
  return pictures;
}

void Pack(const fs::path& pictureFolder, const fs::path& iconFolder, const fs::path& indexPath) {
  std::vector<fs::path> lists;
  for (const auto& entry : fs::directory_iterator(pictureFolder)) {
    if (entry.path().extension() == ".json") lists.push_back(entry.path());
  }
  std::sort(lists.begin(), lists.end());

  fs::create_directories(indexPath.parent_path());
  fs::path pixelPath = fs::path(indexPath).replace_extension(".bin");
  std::ofstream pixelFile(pixelPath, std::ios::binary);
  RasterCache cache;
  Drawings drawings;
  std::map<std::string, fs::path> owners;
  Json entries = Json::Object();
  for (const fs::path& path : lists) {
    for (const auto& [name, drawing] : DrawPictures(path, iconFolder, cache, drawings)) {
      auto [owner, isNew] = owners.try_emplace(name, path);
      if (!isNew) throw Error(path.string() + ": " + name + " is already defined in " + owner->second.string());
      const Raster& raster = drawing->raster;
      if (!drawing->begin) {
        drawing->begin = size_t(pixelFile.tellp());
        pixelFile << raster.Pixels;
      }
      Json entry = Json::List({*drawing->begin, raster.Pixels.size(), raster.Width, raster.Height});
      bool isCentered = raster.PivotX == 0.5 && raster.PivotY == 0.5;
      // The game assumes these defaults if the numbers are missing. The border follows them, so it can't be written
      // without them.
      bool hasDefaults = isCentered && drawing->pixelsPerUnit == 100 && drawing->border <= 0;
      if (!hasDefaults) {
        for (double number : {raster.PivotX, raster.PivotY, drawing->pixelsPerUnit}) entry.Add(number);
      }
      if (drawing->border > 0) entry.Add(drawing->border);
      entries.Set(name, entry);
    }
  }
  if (!pixelFile.flush()) throw Error("can't write " + pixelPath.string());
  std::ofstream indexFile(indexPath);
  indexFile << Json::Object({{"Pictures", entries}}).Write() << '\n';
  if (!indexFile.flush()) throw Error("can't write " + indexPath.string());
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 4) {
    bool isHelpRequested = count == 2 && arguments[1] == std::string_view("--help");
    std::fputs(help, isHelpRequested ? stdout : stderr);
    return isHelpRequested ? 0 : 2;
  }
  try {
    Pack(arguments[1], arguments[2], arguments[3]);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}
