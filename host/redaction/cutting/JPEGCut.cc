/*
 * Blanks pixels of a JPEG picture in its quantized frequencies, so that untouched blocks are never
 * decoded to samples. `cutJPEG` accepts only a plain JPEG stream and hands its data to `cut` in a
 * separate process. There `samplesUnder` turns pixel spans into sets of samples for each block,
 * `whiteOf` picks the value to put in, and `blank` takes one block to samples and back. All blocks
 * are then written out with the same quantization tables, which keeps the untouched ones exact.
 */
#include "host/redaction/cutting/JPEGCut.h"

#include <jpeglib.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>  // for jpeglib.h
#include <cstdlib>
#include <map>
#include <numbers>

#include "host/core/Errors.h"
#include "host/pdf/objects/StreamData.h"
#include "host/redaction/cutting/ImageSamples.h"

namespace viewer::content {
namespace {

// JPEG stores samples less 128, so 255 becomes 127 and 0 becomes -128 in the blocks.
constexpr int kSide = DCTSIZE, kMiddle = 128, kWhite = 255;

using Samples = std::array<double, DCTSIZE2>;  // row by row
using SampleSet = uint64_t;                    // a bit for each

// One dimension of the transform between samples and frequencies.
const std::array<Samples, 2>& waves() {
  static const auto all = [] {
    std::array<Samples, 2> made;
    for (int frequency = 0; frequency < kSide; ++frequency)
      for (int place = 0; place < kSide; ++place) {
        const double wave = (frequency ? 0.5 : std::numbers::sqrt2 / 4) *
                            std::cos((2 * place + 1) * frequency * std::numbers::pi / (2 * kSide));
        // With these factors the transform is orthonormal, so its transpose undoes it: `made[0]`
        // leads to frequencies, `made[1]` back to samples.
        made[0][size_t(frequency * kSide + place)] = made[1][size_t(place * kSide + frequency)] = wave;
      }
    return made;
  }();
  return all;
}

// Rows and columns; `wave` leads from what is there to what is wanted.
Samples transformed(const Samples& from, const Samples& wave) {
  Samples half{}, to{};
  for (size_t y = 0; y < kSide; ++y)
    for (size_t x = 0; x < kSide; ++x)
      for (size_t i = 0; i < kSide; ++i) half[y * kSide + x] += from[y * kSide + i] * wave[x * kSide + i];
  for (size_t y = 0; y < kSide; ++y)
    for (size_t x = 0; x < kSide; ++x)
      for (size_t i = 0; i < kSide; ++i) to[y * kSide + x] += half[i * kSide + x] * wave[y * kSide + i];
  return to;
}

void blank(JCOEF* block, const UINT16* steps, SampleSet gone, int value) {
  Samples frequencies;
  for (size_t i = 0; i < DCTSIZE2; ++i) frequencies[i] = block[i] * double(steps[i]);
  Samples samples = transformed(frequencies, waves()[1]);
  // Kept samples are rounded and limited as a decoder would do it, so the new frequencies start
  // from what was visible.
  for (size_t i = 0; i < DCTSIZE2; ++i)
    samples[i] = gone >> i & 1 ? value - kMiddle : std::clamp(std::round(samples[i]), -128.0, 127.0);
  frequencies = transformed(samples, waves()[0]);
  // Rounding to whole steps is why blank samples only come near to the value, and why kept ones in
  // the same block may shift a little.
  for (size_t i = 0; i < DCTSIZE2; ++i) block[i] = JCOEF(std::lround(frequencies[i] / steps[i]));
}

// The samples of one component that the pixels have a part in, by their blocks: row and column.
std::map<std::pair<JDIMENSION, JDIMENSION>, SampleSet> samplesUnder(std::span<const PixelSpan> spans,
                                                                    const jpeg_component_info& component,
                                                                    const jpeg_decompress_struct& picture) {
  // Rounds outwards, so a sample goes if any of its pixels does. With factor 1 of 2, pixels 5 to 7
  // take samples 2 and 3: 5 / 2 gives 2, and the end 8 gives 4.
  const auto first = [](size_t pixel, int factor, int most) { return pixel * size_t(factor) / size_t(most); };
  const auto behind = [](size_t pixel, int factor, int most) {
    return (pixel * size_t(factor) + size_t(most) - 1) / size_t(most);
  };
  // Gathering all spans by block first means that each block is rounded only once, however many
  // rows touch it. Sample (8, 17), row first, is bit 1 of block (1, 2).
  std::map<std::pair<JDIMENSION, JDIMENSION>, SampleSet> blocks;
  for (const auto& [row, begin, end] : spans)
    for (size_t y = first(row, component.v_samp_factor, picture.max_v_samp_factor);
         y < behind(row + 1, component.v_samp_factor, picture.max_v_samp_factor); ++y)
      for (size_t x = first(begin, component.h_samp_factor, picture.max_h_samp_factor);
           x < behind(end, component.h_samp_factor, picture.max_h_samp_factor); ++x)
        blocks[{JDIMENSION(y / kSide), JDIMENSION(x / kSide)}] |= SampleSet(1) << (y % kSide * kSide + x % kSide);
  return blocks;
}

// Answers the value that a component has where the paper is white.
int whiteOf(J_COLOR_SPACE space, int component, bool isInverted) {
  // In YCCK only the fourth component is ink as stored; the first is a brightness, so there white
  // is high. An inverting /Decode swaps 0 and 255, but 128 means no colour either way.
  const bool isInk = space == JCS_CMYK || (space == JCS_YCCK && component == 3);
  const bool isOnlyColor = (space == JCS_YCbCr || space == JCS_YCCK) && (component == 1 || component == 2);
  return isOnlyColor ? kMiddle : isInk == isInverted ? kWhite : 0;
}

// Runs in a process of its own, which ends at any damage in the data.
std::string cut(const std::string& data, const ImageSize& size, std::span<const PixelSpan> spans, bool isInverted) {
  jpeg_error_mgr errors;
  jpeg_std_error(&errors);
  errors.error_exit = [](j_common_ptr) { std::_Exit(1); };
  // libjpeg reports damaged data with a negative level and carries on with made-up samples. Higher
  // levels are mere traces.
  errors.emit_message = [](j_common_ptr, int level) {
    if (level < 0) std::_Exit(1);
  };
  jpeg_decompress_struct from;
  from.err = &errors;
  jpeg_create_decompress(&from);
  jpeg_mem_src(&from, reinterpret_cast<const unsigned char*>(data.data()), data.size());
  jpeg_read_header(&from, TRUE);
  // The spans were counted in the dictionary's size, so they would miss their place in a picture
  // of another size. Without a known colour space there is no value for white.
  if (from.image_width != size.width || from.image_height != size.height || from.jpeg_color_space == JCS_UNKNOWN)
    std::_Exit(1);
  jvirt_barray_ptr* const coefficients = jpeg_read_coefficients(&from);

  for (int index = 0; index < from.num_components; ++index) {
    const jpeg_component_info& component = from.comp_info[index];
    for (const auto& [place, gone] : samplesUnder(spans, component, from)) {
      const auto& [row, column] = place;
      // Spans come from outside this function, and libjpeg's array must not be asked for rows that
      // it does not have.
      if (row >= component.height_in_blocks || column >= component.width_in_blocks) continue;
      // The last argument asks for write access. Without it, changes could be lost when libjpeg
      // keeps part of the array in a file.
      JBLOCKARRAY const blocks =
          from.mem->access_virt_barray(reinterpret_cast<j_common_ptr>(&from), coefficients[index], row, 1, TRUE);
      blank(blocks[0][column], component.quant_table->quantval, gone,
            whiteOf(from.jpeg_color_space, index, isInverted));
    }
  }

  // Small pictures and notes that the file brought along are left behind.
  jpeg_compress_struct to;
  to.err = &errors;
  jpeg_create_compress(&to);
  unsigned char* bytes = nullptr;
  unsigned long length = 0;
  jpeg_mem_dest(&to, &bytes, &length);
  // Brings over size, sampling, colour space and quantization tables. It also sets defaults, so
  // the choices below have to follow it.
  jpeg_copy_critical_parameters(&from, &to);
  to.write_Adobe_marker = from.saw_Adobe_marker;  // some readers turn the inks round when they see it
  to.optimize_coding = TRUE;
  if (from.progressive_mode) jpeg_simple_progression(&to);
  jpeg_write_coefficients(&to, coefficients);
  // Only here are the blocks read and coded, so `from`, which owns them, has to last until then.
  jpeg_finish_compress(&to);
  return {reinterpret_cast<const char*>(bytes), length};  // the process ends soon
}

}  // namespace

std::optional<std::string> cutJPEG(Object image, std::span<const PixelSpan> spans, Effort& effort) {
  const std::vector<Object> filters = itemsOf(entry(image, "/Filter"));
  // With further filters or with parameters the answer is nothing, and the caller has to decode
  // the picture in another way.
  if (filters.size() != 1 ||
      !(Object(filters[0]).isNameAndEquals("/DCTDecode") || Object(filters[0]).isNameAndEquals("/DCT")) ||
      !entry(image, "/DecodeParms").isNull())
    return std::nullopt;
  std::string data;
  if (!shielded([&] { data = storedData(image); })) return std::nullopt;
  const ImageSize size = ImageSize::of(image);
  // One step for each block of 64 pixels: 800 by 600 pixels cost 7500.
  effort.spend(size.width * size.height / 64);
  const std::vector<double> ranges = numbersOf(entry(image, "/Decode"));
  // Only the first pair is looked at: [1 0 1 0 1 0] counts as inverted, and so does a picture
  // whose later pairs differ.
  const bool isInverted = ranges.size() > 1 && ranges[0] > ranges[1];
  return effort.separately([&] { return cut(data, size, spans, isInverted); });
}

}  // namespace viewer::content
