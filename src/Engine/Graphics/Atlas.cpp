/*
 * Packs pictures into shared textures and hands out a `Patch` for each. `Atlas::Add` pads a
 * picture, looks for room in the rows of the living pages, uploads the pixels and returns the
 * patch, which records its range in the row and keeps the page alive. The atlas itself holds only
 * weak pointers, so a page and its texture end with the last patch. After `Atlas::Clear`, patches
 * still hold their pages, but without textures, so the pictures must be added again.
 */
#include "Engine/Graphics/Atlas.h"

#include <SDL2/SDL_image.h>

#include <algorithm>

#include "Engine/Basics/Finally.h"

namespace Engine {

// ---- Pictures ------------------------------------------------------------------------------------------------------

Pixels Pixels::Load(const std::filesystem::path& file) {
    SDL_Surface* loaded = IMG_Load(file.c_str());
    SDL_Surface* surface = loaded ? SDL_ConvertSurfaceFormat(loaded, SDL_PIXELFORMAT_ARGB8888, 0) : nullptr;
    // Freeing null is harmless, so one check below covers both a failed load and a failed
    // conversion.
    SDL_FreeSurface(loaded);
    if (!surface) throw std::runtime_error(file.string() + " can't be read as a picture: " + SDL_GetError());
    const Finally free([&] { SDL_FreeSurface(surface); });
    Pixels image(surface->w, surface->h);
    for (int y = 0; y < image.height; ++y) {
        // The pitch is in bytes and may exceed four times the width, so each row is located and
        // copied separately.
        const auto* row = reinterpret_cast<const uint32_t*>(static_cast<const char*>(surface->pixels) +
                                                            static_cast<ptrdiff_t>(y) * surface->pitch);
        std::copy_n(row, image.width, image.argb.begin() + static_cast<ptrdiff_t>(y) * image.width);
    }
    return image;
}

void Pixels::Save(const std::filesystem::path& file) const {
    void* data = const_cast<uint32_t*>(argb.data());  // SDL only reads it
    SDL_Surface* surface =
        SDL_CreateRGBSurfaceWithFormatFrom(data, width, height, 32, width * 4, SDL_PIXELFORMAT_ARGB8888);
    const Finally free([&] { SDL_FreeSurface(surface); });
    if (!surface || IMG_SavePNG(surface, file.c_str()) != 0)
        throw std::runtime_error(file.string() + " can't be saved: " + SDL_GetError());
}

// Averages blocks of 2 x 2 pixels and weights colours by alpha, so that transparent pixels don't
// darken the edges. One pixel 0xFFFF0000 among three empty ones gives an alpha of (255 + 2) / 4 =
// 64 and a red of (65025 + 127) / 255 = 255, so 0x40FF0000. If a side is odd, the last row or
// column counts twice.
Pixels Pixels::Halved() const {
    Pixels half((width + 1) / 2, (height + 1) / 2);
    for (int y = 0; y < half.height; ++y) {
        const uint32_t* upper = &argb[static_cast<size_t>(2 * y) * width];
        const uint32_t* lower = 2 * y + 1 < height ? upper + width : upper;
        for (int x = 0; x < half.width; ++x) {
            const int left = 2 * x, right = std::min(left + 1, width - 1);
            uint32_t alpha = 0, red = 0, green = 0, blue = 0;
            for (const uint32_t pixel : {upper[left], upper[right], lower[left], lower[right]}) {
                const uint32_t weight = pixel >> 24;
                alpha += weight;
                red += weight * (pixel >> 16 & 0xFF);
                green += weight * (pixel >> 8 & 0xFF);
                blue += weight * (pixel & 0xFF);
            }
            // Keeps the result at 0 and avoids a division by zero.
            if (alpha == 0) continue;
            const uint32_t round = alpha / 2;
            half.argb[static_cast<size_t>(y) * half.width + x] = (alpha + 2) / 4 << 24 | (red + round) / alpha << 16 |
                                                                 (green + round) / alpha << 8 | (blue + round) / alpha;
        }
    }
    return half;
}

// Fills only pixels that are exactly 0, and leaves their alpha at 0, so the picture looks the
// same. A colour travels any distance to the right or down, because each pixel sees its already
// filled predecessor, but only one pixel to the left or up. The row 0, 0, 0xFFFF0000, 0, 0 becomes
// 0, 0xFF0000, 0xFFFF0000, 0xFF0000, 0xFF0000.
void Pixels::SpreadColours() {
    // `lineStep` is the distance between the starts of two lines, `step` that between neighbours
    // within a line, so the same loop serves rows and columns.
    const auto spread = [&](int lines, int lineStep, int length, int step) {
        for (int line = 0; line < lines; ++line) {
            uint32_t* const first = &argb[static_cast<size_t>(line) * lineStep];
            for (int i = 0; i < length; ++i) {
                uint32_t& pixel = first[static_cast<ptrdiff_t>(i) * step];
                if (pixel != 0) continue;
                if (i > 0) pixel = (&pixel)[-step] & 0xFFFFFF;
                if (pixel == 0 && i + 1 < length) pixel = (&pixel)[step] & 0xFFFFFF;
            }
        }
    };
    spread(height, width, width, 1);  // along the rows
    spread(width, 1, height, width);  // along the columns
}

// ---- Pages and patches ---------------------------------------------------------------------------------------------

namespace {

/// Gives the texture a new number, by which `ScaledPictures` recognises the page with its current content.
void RenewContentId(const AtlasPage& page) {
    // Counting starts at 1, so a number differs from the null of a texture without user data.
    static uintptr_t count = 0;
    SDL_SetTextureUserData(page.texture, reinterpret_cast<void*>(++count));
}

}  // namespace

AtlasPage::~AtlasPage() {
    if (texture) SDL_DestroyTexture(texture);
}

// Inserts the range in ascending order, on which `FindGap` relies. The area begins one pixel
// further right and down, behind the padding: with `left` 10 and a padded width of 102, the row
// records 10 to 112, and the area starts at 11 / 2048 on a shared page.
Patch::Patch(std::shared_ptr<AtlasPage> page, size_t rowIndex, int left, int paddedWidth, Vector2 size)
    : _page(std::move(page)), _row(rowIndex), _left(left) {
    AtlasPage::Row& row = _page->rows[rowIndex];
    row.taken.insert(std::ranges::lower_bound(row.taken, std::pair{left, 0}), {left, left + paddedWidth});
    _area = {Vector2{static_cast<float>(left + 1), static_cast<float>(row.top + 1)} / _page->size, size / _page->size};
}

// Releases the old area first. The moved-from patch is left without a page, so its destructor
// frees nothing.
Patch& Patch::operator=(Patch&& other) noexcept {
    if (this == &other) return *this;
    Free();
    _page = std::move(other._page);
    _row = other._row;
    _left = other._left;
    _area = other._area;
    return *this;
}

void Patch::Free() {
    if (!_page) return;
    auto& rows = _page->rows;
    // The start identifies a patch, as ranges in a row don't overlap. Only empty rows at the end
    // are removed below: other patches refer to their rows by index, so an empty row in between
    // must stay, and can be filled again.
    std::erase_if(rows[_row].taken, [&](const auto& taken) { return taken.first == _left; });
    while (!rows.empty() && rows.back().taken.empty()) rows.pop_back();
    if (_page->texture) RenewContentId(*_page);  // since another picture may take this area
    _page.reset();
}

namespace {

constexpr int PageWidth = 2048, PageHeight = 2048;
constexpr int MaxSharedArea = 640 * 640;  // in pixels; a larger picture has a page of its own
constexpr int WhiteSize = 3;              // side of the white square in the corner of each page, above the rows

struct Space {
    size_t row;
    int left;
};

// Returns the first sufficient gap in a row whose height lies within the limits. With 0 to 100 and
// 150 to 300 taken, a width of 40 fits at 100.
std::optional<Space> FindGap(const AtlasPage& page, int width, int height, int maxRowHeight) {
    for (size_t index = 0; index < page.rows.size(); ++index) {
        const AtlasPage::Row& row = page.rows[index];
        if (row.height < height || row.height > maxRowHeight) continue;
        int left = 0;
        for (const auto& [from, to] : row.taken) {
            if (from - left >= width) return Space{index, left};
            left = to;
        }
        if (static_cast<int>(page.size.x) - left >= width) return Space{index, left};
    }
    return {};
}

/// Finds space in a row of similar height. If there is none, adds a row, or else uses any row that is high enough.
std::optional<Space> FindSpace(AtlasPage& page, int width, int height) {
    // Limits wasted height: a padded picture 80 pixels high accepts rows of up to 80 + 10 + 2 = 92
    // pixels.
    if (const auto space = FindGap(page, width, height, height + height / 8 + 2)) return space;
    const int top = page.rows.empty() ? WhiteSize : page.rows.back().top + page.rows.back().height;
    if (top + height > static_cast<int>(page.size.y)) return FindGap(page, width, height, PageHeight);
    page.rows.push_back({top, height, {}});
    return Space{page.rows.size() - 1, 0};
}

/// Returns the picture with its outermost pixels repeated around it, as linear filtering reads beyond the edge.
Pixels WithPadding(const Pixels& image) {
    // A row a, b, c becomes a, a, b, c, c, and clamping repeats the first and last rows in the
    // same way. The picture must not be empty, since clamping needs a valid range.
    Pixels padded(image.width + 2, image.height + 2);
    for (int y = 0; y < padded.height; ++y) {
        const uint32_t* from = &image.argb[static_cast<size_t>(std::clamp(y - 1, 0, image.height - 1)) * image.width];
        uint32_t* to = &padded.argb[static_cast<size_t>(y) * padded.width];
        to[0] = from[0];
        std::copy_n(from, image.width, to + 1);
        to[image.width + 1] = from[image.width - 1];
    }
    return padded;
}

void Upload(const AtlasPage& page, const Pixels& image, int left, int top) {
    const SDL_Rect area{left, top, image.width, image.height};
    SDL_UpdateTexture(page.texture, &area, image.argb.data(), image.width * 4);
}

}  // namespace

std::shared_ptr<AtlasPage> Atlas::AddPage(int width, int height) {
    const auto page = std::make_shared<AtlasPage>();
    page->texture = SDL_CreateTexture(_renderer, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_STATIC, width, height);
    if (!page->texture)
        throw std::runtime_error(std::string("The texture of an atlas can't be created: ") + SDL_GetError());
    RenewContentId(*page);
    page->size = {static_cast<float>(width), static_cast<float>(height)};
    // The centre of the middle pixel, so linear filtering reads no neighbour of the white square.
    page->white = Vector2{WhiteSize / 2.0f, WhiteSize / 2.0f} / page->size;
    Pixels white(WhiteSize, WhiteSize);
    std::ranges::fill(white.argb, 0xFFFFFFFF);
    Upload(*page, white, 0, 0);
    // Pages whose patches are all gone leave the list here, before it grows.
    std::erase_if(_pages, [](const auto& weakPage) { return weakPage.expired(); });
    _pages.push_back(page);
    return page;
}

Patch Atlas::Add(const Pixels& image) {
    const Pixels padded = WithPadding(image);
    // The page keeps its content number, because nothing valid was in this area: `Patch::Free`
    // renewed the number when an earlier patch left it.
    const auto put = [&](const std::shared_ptr<AtlasPage>& page, Space space) {
        Upload(*page, padded, space.left, page->rows[space.row].top);
        return Patch(page, space.row, space.left, padded.width,
                     {static_cast<float>(image.width), static_cast<float>(image.height)});
    };
    // A picture of 641 x 640 pixels exceeds the shared area of 409600 and gets its own page. The
    // limits on the padded sides ensure that any other picture fits on a new shared page, below
    // the white square.
    const bool isLarge =
        image.width * image.height > MaxSharedArea || padded.width > PageWidth || padded.height > PageHeight / 2;
    for (const auto& weakPage : _pages) {
        const auto page = weakPage.lock();
        // The comparison of sizes passes over pages that were made to measure for a large picture.
        if (isLarge || !page || page->size != Vector2{PageWidth, PageHeight}) continue;
        if (const auto space = FindSpace(*page, padded.width, padded.height)) return put(page, *space);
    }
    const auto page = isLarge ? AddPage(padded.width, padded.height + WhiteSize) : AddPage(PageWidth, PageHeight);
    // Set only for a page of its own, as a shared page may later receive transparent pictures.
    page->isOpaque = isLarge && std::ranges::all_of(image.argb, [](uint32_t pixel) { return pixel >> 24 == 255; });
    // A new page always has room, so the result can be used unchecked: a large picture's page is
    // higher by exactly the white square.
    return put(page, *FindSpace(*page, padded.width, padded.height));
}

// Setting the texture to null makes `Patch::IsLost` true and keeps `~AtlasPage` from destroying it
// twice. As the destructor of the atlas also calls this, patches may outlive the atlas.
void Atlas::Clear() {
    for (const auto& weakPage : _pages) {
        const auto page = weakPage.lock();
        if (page && page->texture) SDL_DestroyTexture(std::exchange(page->texture, nullptr));
    }
    _pages.clear();
}

}  // namespace Engine
