// Writes a content stream: the appearance of a comment, an icon, the face of a stamp, a page of a report.
//
//   CLayout layout;
//   layout.setStrokeColor(color);
//   layout.setLineWidth(width);
//   layout.ellipse(rect);
//   layout.stroke();
//   MoxObj appearance = layout.createStream(document);
//
// It remembers the graphics state, so that an operator is written only when it changes something, the
// box round all that was drawn, and the resources that the text names. Numbers of type HSFixed are
// fixed-point; points and lengths may be given as double as well. A colour in the space kColorNone
// paints nothing.
//
// The functions live in one file a subject: CLayoutState.cc, CLayoutResources.cc, CLayoutPaths.cc,
// CLayoutText.cc, CLayoutTextBox.cc, CLayoutRichText.cc, CLayoutTextServices.cc, CLayoutImages.cc.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "host/api/HavrTextServices.h"
#include "host/api/HostTypes.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/text/CEStr.h"
#include "plugin/core/values/CAgg.h"
#include "plugin/core/values/HFPDColorValue.h"

class CLRichText;
struct CFPPoint;
struct RichTextLine;
struct RichTextRun;

// The lengths of dashes and gaps in turn. Without any, the line is solid.
struct _DashRec {
  std::array<HSFixed, 10> lengths = {};
  int32_t count = 0;
  HSFixed phase = 0;

  std::span<const HSFixed> used() const {
    return {lengths.data(), std::size_t(std::clamp<int32_t>(count, 0, int32_t(lengths.size())))};
  }
  friend bool operator==(const _DashRec& a, const _DashRec& b);
};

// Where lines of text stand between the sides of their box. The values of /Q.
enum class Quadding : int32_t { left = 0, centered = 1, right = 2 };

class CLayout {
 public:
  CLayout() = default;
  CLayout(const CLayout&) = delete;
  CLayout& operator=(const CLayout&) = delete;

  // Empties it for another piece of content. Opacity states stay, and the names of new ones go on from there: so the
  // pieces can be put together again.
  void Restart();

  const std::string& getDesc() const { return content_; }  // the content stream so far
  void setDesc(std::string content) { content_ = std::move(content); }

  // --- Graphics state ----------------------------------------------------------------------------
  void gsave();
  void grestore();  // nothing without a gsave before
  void concatMatrix(const HSFixedMatrix& matrix);
  void resetGState();  // colours and lines; not the matrix, text and opacity

  void setFlat(HSFixed flatness);
  void setLineCap(int32_t cap);
  void setLineJoin(int32_t join);
  void setLineWidth(HSFixed width);
  void setMiterLimit(HSFixed limit);
  void setDash(const _DashRec& dash);

  const HSFixedMatrix& getMatrix() const { return state_.matrix; }
  HSFixedPoint getCurrentPoint() const { return state_.point; }
  HSFixed getFlat() const { return state_.flatness; }
  int32_t getLineCap() const { return state_.lineCap; }
  int32_t getLineJoin() const { return state_.lineJoin; }
  HSFixed getLineWidth() const { return state_.lineWidth; }
  HSFixed getMiterLimit() const { return state_.miterLimit; }
  const _DashRec& getDash() const { return state_.dash; }
  HSFixed getMaxLineWidth() const { return maxLineWidth_; }  // of all lines stroked so far

  // --- Colour and opacity --------------------------------------------------------------------------
  void setFillColor(const PDColorValue& color);
  void setStrokeColor(const PDColorValue& color);
  void setFillGray(HSFixed gray);
  void setStrokeGray(HSFixed gray);
  void setFillRGB(HSFixed red, HSFixed green, HSFixed blue);
  void setStrokeRGB(HSFixed red, HSFixed green, HSFixed blue);
  void setFillCMYK(HSFixed cyan, HSFixed magenta, HSFixed yellow, HSFixed black);
  void setStrokeCMYK(HSFixed cyan, HSFixed magenta, HSFixed yellow, HSFixed black);

  // Colours of a space in the resources, with or without (kNoAtom) a pattern. Chosen again, a space keeps its colour.
  void setFillColorSpace(HSAtom space);
  void setStrokeColorSpace(HSAtom space);
  void setFillColorN(HSAtom pattern, std::initializer_list<HSFixed> components);
  void setStrokeColorN(HSAtom pattern, std::initializer_list<HSFixed> components);
  void setFillColorN(HSAtom pattern, const PDColorValue& color);
  void setStrokeColorN(HSAtom pattern, const PDColorValue& color);

  // Opacities go from 0 to 1. A negative opacity and kNoAtom leave the present value.
  void setOpacities(HSFixed fill, HSFixed stroke, HSAtom blendMode = kNoAtom);
  void setFillOpacity(HSFixed opacity, HSAtom blendMode = kNoAtom) { setOpacities(opacity, -1, blendMode); }
  void setStrokeOpacity(HSFixed opacity, HSAtom blendMode = kNoAtom) { setOpacities(-1, opacity, blendMode); }
  void setBlendMode(HSAtom blendMode) { setOpacities(-1, -1, blendMode); }

  const PDColorValue& getFillColor() const { return state_.fill.color; }
  const PDColorValue& getStrokeColor() const { return state_.stroke.color; }
  HSAtom getFillColorSpace() const { return state_.fill.space; }  // kNoAtom with a colour of a device
  HSAtom getStrokeColorSpace() const { return state_.stroke.space; }
  HSFixed getFillOpacity() const { return state_.fill.opacity; }
  HSFixed getStrokeOpacity() const { return state_.stroke.opacity; }
  HSAtom getBlendMode() const { return state_.blendMode; }

  // --- The box round what was drawn ----------------------------------------------------------------
  // Paths, forms and images extend it; text does not: whoever only writes text sets it.
  void updateBBox(HSFixed x, HSFixed y, bool withLineWidth);
  void setBBox(const HSFixedRect& box);
  const HSFixedRect& getBBox() const { return box_; }
  HSFixedRect getAdjustedBBox() const;  // with room for half the widest line; not after setBBox

  // --- Operands and operators, for what has no function here -----------------------------------------
  // Every operand is followed by a blank, every operator by a line feed.
  void addHSFixed(HSFixed number);
  void addInt(int32_t number);
  void addPoint(HSFixed x, HSFixed y);
  void addName(HSAtom name);
  void addString(std::string_view text);      // Unicode behind the mark FE FF, else the bytes of a font
  void addHexString(std::string_view bytes);  // as they are, zero bytes included
  void catString(std::string_view text) { content_ += text; }

  // --- Paths -----------------------------------------------------------------------------------------
  void moveto(HSFixed x, HSFixed y);
  void moveto(HSFixedPoint to) { moveto(to.h, to.v); }
  void moveto(double x, double y);
  void lineto(HSFixed x, HSFixed y);
  void lineto(HSFixedPoint to) { lineto(to.h, to.v); }
  void lineto(double x, double y);
  void linetoEx(std::initializer_list<CFPPoint> points);
  void curveto(HSFixed x1, HSFixed y1, HSFixed x2, HSFixed y2, HSFixed x3, HSFixed y3);
  void curveto(HSFixedPoint control1, HSFixedPoint control2, HSFixedPoint to);
  void curveto(double x1, double y1, double x2, double y2, double x3, double y3);
  void curvetoV(HSFixedPoint control2, HSFixedPoint to);  // the current point is the first control point
  void curvetoY(HSFixedPoint control1, HSFixedPoint to);  // the end is the second one
  void closePath();
  void newPath();
  void clip();
  void eoclip();  // by the even-odd rule

  void rect(const HSFixedRect& rect);
  void rect(HSFixed x, HSFixed y, HSFixed width, HSFixed height);
  void rect(double x, double y, double width, double height);
  void ellipse(const HSFixedRect& rect);
  void ellipse(HSFixed x, HSFixed y, HSFixed width, HSFixed height);
  void ellipse(double x, double y, double width, double height);
  // A negative radius means half of the shorter side.
  void roundRect(const HSFixedRect& rect, HSFixed radius);
  void roundRect(HSFixed x, HSFixed y, HSFixed width, HSFixed height, HSFixed radius);
  void roundRect(double x, double y, double width, double height, double radius);

  // Circles, counterclockwise, angles in radians. An end before the start lies a turn further on.
  // Reversed, the arc runs from its end to its start. Without moveFirst it goes on from the current
  // point, which the caller has put at its beginning.
  void arcto(double x, double y, double radius, double start, double end, bool reverse, bool moveFirst);
  void arcto(HSFixedPoint center, HSFixed radius, HSFixed start, HSFixed end, bool reverse, bool moveFirst);
  void arc(double x, double y, double radius, double start, double end);  // closed
  void arc(HSFixedPoint center, HSFixed radius, HSFixed start, HSFixed end);

  // A curve that leaves the straight line at that angle, to its left, and comes back to it so. The
  // controls are `arm` times the distance away from the ends.
  void bulgeto(HSFixedPoint to, double arm, double angle);
  void updateBulgeto(HSFixedPoint from, HSFixedPoint to, double arm, double angle);  // only extends the box

  // Without a colour to paint with, these leave out that part, and in the end only drop the path.
  void stroke();
  void fill();
  void fillStroke();
  void eofill();
  void eofillStroke();
  void closePathStroke();
  void closePathFillStroke();
  void closePathEOFillStroke();

  // --- Text ------------------------------------------------------------------------------------------
  void beginText();
  void endText();
  bool inTextBlock() const { return inText_; }

  void setTextCharacterSpacing(HSFixed spacing);
  void setTextWordSpacing(HSFixed spacing);
  void setTextHorizontalScaling(HSFixed percent);
  void setTextLeading(HSFixed leading);
  void setTextFont(HSAtom font, HSFixed size);  // by its name in the resources
  void setTextMatrix(const HSFixedMatrix& matrix);
  void setTextRender(int32_t mode);
  void setTextRise(HSFixed rise);
  void textMoveTo(HSFixed dx, HSFixed dy);  // from the beginning of the line
  void textMoveToSetLeading(HSFixed dx, HSFixed dy);
  void nextLine();

  HSFixed getTextCharacterSpacing() const { return state_.characterSpacing; }
  HSFixed getTextWordSpacing() const { return state_.wordSpacing; }
  HSFixed getTextHorizontalScaling() const { return state_.horizontalScaling; }
  HSFixed getTextLeading() const { return state_.leading; }
  HSAtom getTextFont() const { return state_.font; }
  HSFixed getTextFontSize() const { return state_.fontSize; }  // negative without a font
  const HSFixedMatrix& getTextMatrix() const { return state_.textMatrix; }
  int32_t getTextRender() const { return state_.textRender; }
  HSFixed getTextRise() const { return state_.textRise; }

  // Bytes as the font has them; `kern` shifts them to the right.
  void show(std::string_view text, HSFixed kern = 0);
  void showGlyphs(std::span<const uint16_t> glyphs);
  struct _XShowRec {
    std::string_view text;
    HSFixed adjustment;  // of what follows, to the left, in thousandths of the font size
  };
  void xShow(std::span<const _XShowRec> pieces);
  void nextLineSetWordCharSpacingShow(HSFixed wordSpacing, HSFixed characterSpacing, std::string_view text);

  // Text in any encoding, shown on one line: line ends are left out.
  void showUnicode(const CEStr& text, PDFont font, HSFixed kern = 0);
  void nextLineShowUnicode(const CEStr& text, PDFont font, HSFixed kern = 0);
  // Imitates bold letters, for fonts without a bold face. Render mode and line width stay changed.
  void showUnicodeSynthBold(const CEStr& text, PDFont font, HSFixed size, HSFixed kern = 0);

  // Text in a box, from its top down. The caller has begun the text and set the font, but for flowEx.
  // They answer the height of the lines drawn. Asked for the height of the whole text, flow draws all
  // its lines, also those below the box.
  HSFixed flow(const CEStr& text, MoxObj font, const HSFixedRect& rect, Quadding quadding, bool multiline,
               HSFixed* height = nullptr);
  HSFixed flowVector(std::span<const CEStr> lines, MoxObj font, const HSFixedRect& rect, Quadding quadding);
  void flowLine(const CEStr& line, PDFont font, HSFixed width, Quadding quadding);
  // Sets the largest size that fits, or the smallest allowed when none does.
  HSFixed flowEx(const CEStr& text, MoxObj font, const HSFixedRect& rect, Quadding quadding, bool multiline,
                 HSFixed minSize, HSFixed maxSize);
  // Each line becomes a form of its own.
  HSFixed flowXObjVector(std::span<const CEStr> lines, MoxObj font, HSFixed size, const HSFixedRect& rect,
                         Quadding quadding);
  // One character in the middle of each cell; those beyond the cells are left out.
  void comb(const CEStr& text, PDFont font, HSFixed size, const HSFixedRect& rect, int32_t cells, Quadding quadding);

  // -1 when the text does not fit even in the smallest size. Step 0: a step that suits.
  static HSFixed stringMaxFontSize(const CEStr& text, PDFont font, HSFixed width, HSFixed height, bool multiline,
                                   HSFixed minSize, HSFixed maxSize, HSFixed step = 0);

  // --- Styled text that richtext/flow wrapped. The viewer lays out what comments show: see below ------------
  struct _MarkupLine {  // under or through text
    HSFixedPoint start, end;
    PDColorValue color;
  };
  // Draws lines inside a text object: from `first` on, as many as begin above the lower side. Answers their height;
  // `first` is then the line to begin the next box with.
  HSFixed renderRichText(const HSFixedRect& rect, std::span<RichTextLine> lines, std::size_t& first);
  // Draws one line from (x, y) on, or from where the text stands; answers the x behind the last run.
  HSFixed renderRichTextLine(HSFixed x, HSFixed y, std::span<RichTextRun> runs, std::vector<_MarkupLine>& markup,
                             bool setStart);
  void renderRichTextMarkup(std::span<const _MarkupLine> markup);
  // One line as a form of its own.
  static MoxObj createXObjForRichText(RichTextLine& line, const HSFixedRect& rect, MoxDoc document);

  // --- Text of any script and style, laid out by the host ---------------------------------------------
  //   layout.initComplexLayout(document);
  //   layout.flowComplexText(text, {.font = family.get(), .size = size}, box, true);
  //
  // The text has its own BT ... ET; its fonts join the resources by themselves. Attributes name a size. Boxes,
  // onlyInside and the rest are explained in HavrTextServices.h.
  void initComplexLayout(MoxDoc document, uint16_t a = 0, uint16_t b = 1, bool prime = false);
  void termComplexLayout();
  void ensureLayoutContext() const;  // raises when none is open
  void commitComplexLayout();        // getResourceList does it
  ATSContext getComplexLayout() const { return complexLayout_.get(); }

  // The defaults: for null attributes, and for what later ones leave open, which is never the colour.
  void setComplexTextAttrs(const ATSTextAttributesRec& attributes, uint16_t flag = 0);
  void primeFudgeForLayoutState(HSText fontName, HSFixed size);  // changes two of them

  void measureComplexText(HSText text, const ATSTextAttributesRec& attributes, HSFixed& width, HSFixed& height);
  void measureComplexText(const CEStr& text, const ATSTextAttributesRec& attributes, HSFixed& width, HSFixed& height);
  HSFixedRect getComplexTextExtent(uint16_t flag = 1);
  // The size that fits into a box. Attributes may be null, or without a size.
  HSFixed autosizeComplexText(HSText text, const ATSTextAttributesRec* attributes, HSFixed width, HSFixed height,
                              bool multiline, HSFixed minSize = 0, HSFixed maxSize = 0);
  HSFixed autosizeComplexText(const CEStr& text, const ATSTextAttributesRec* attributes, HSFixed width, HSFixed height,
                              bool multiline, HSFixed minSize = 0, HSFixed maxSize = 0);

  void flowComplexText(HSText text, const ATSTextAttributesRec& attributes, const HSFixedRect& rect, bool onlyInside);
  void flowComplexText(const CEStr& text, const ATSTextAttributesRec& attributes, const HSFixedRect& rect,
                       bool onlyInside);
  void flowComplexRichText(const CAgg& rich, const ATSTextAttributesRec& attributes, const HSFixedRect& rect,
                           bool onlyInside);
  // Draws as much as fits, and answers its height. Overflow tells whether text is left for the next box.
  HSFixed flowComplexRichText(CLRichText& rich, const HSFixedRect& rect, uint16_t flag, bool& overflow);
  void flowComplexRichTextString(HSText text, const ATSTextAttributesRec& attributes, const HSFixedRect& rect,
                                 bool onlyInside);
  void emitComplexText(const HSFixedRect& rect, bool onlyInside);  // what was measured, sized or flowed last
  // A light gray box in place of a barcode that the host does not know.
  void drawBarcode(const ATSBarcodeAttributesRec& barcode, const ATSTextAttributesRec& attributes,
                   const HSFixedRect& rect);

  // Call it after catString when those operators have begun a text in this font: its line stands at the origin.
  void doFudgeState(HSAtom font, HSFixed size);

  // --- Resources ---------------------------------------------------------------------------------------
  struct ResourceRec {
    HSAtom kind;   // its dictionary: Font, XObject, Pattern, ColorSpace, Properties
    HSAtom name;   // of fonts and patterns also in the document's default resources
    HSAtom alias;  // what the content calls it; kNoAtom: by its name
    MoxObj object;
  };
  // The first object of a name stays. Fonts and patterns may come without one: they are looked up by
  // name in the default resources of the document, and made there when missing.
  void addResource(HSAtom kind, HSAtom name, HSAtom alias, MoxObj object);
  void addFontResource(HSAtom name, HSAtom alias = kNoAtom, MoxObj font = {}) {
    addResource(Font_K, name, alias, font);
  }
  void addXObjectResource(HSAtom name, HSAtom alias, MoxObj form) { addResource(XObject_K, name, alias, form); }
  void addPatternResource(HSAtom name, HSAtom alias = kNoAtom, MoxObj pattern = {}) {
    addResource(Pattern_K, name, alias, pattern);
  }
  void addColorSpaceResource(HSAtom name, HSAtom alias, MoxObj space) { addResource(ColorSpace_K, name, alias, space); }
  HSAtom generateResourceName(HSAtom kind, const char* prefix) const;  // "Im2" when there are two of the kind
  const std::vector<ResourceRec>& getResourceList() {
    commitComplexLayout();
    return resources_;
  }

  void doForm(HSAtom name, bool updateBounds);  // draws a form or an image of the resources

  // Marked content, as a point or as a sequence. Tag kNoAtom ends a sequence.
  void mcPoint(HSAtom tag, MoxObj properties = {});
  void mcSequence(HSAtom tag, MoxObj properties = {});

  // --- What comes of it ----------------------------------------------------------------------------------
  void makeTransparencyGroup(bool isolated, bool knockout);
  void makeNotTransparencyGroup() { isGroup_ = false; }
  bool isTransparencyGroup() const { return isGroup_; }
  bool isIsolated() const { return isGroup_ && isolated_; }
  bool isKnockedOut() const { return isGroup_ && knockout_; }

  // A form with its lower left corner at the origin; turned by that many degrees, a box that lies elsewhere may
  // end up beside it. The null object when nothing was written, and after a failure.
  MoxObj createStream(MoxDoc document, int16_t rotation = 0);
  MoxObj createRawStream(MoxDoc document) const;  // the bare content
  void createResources(MoxDoc document, MoxObj resources);
  void addPageContents(PDPage page);  // on top of what is there, which it does not disturb

  // A form that draws the given one with that opacity and blend mode, and the way back to the given one.
  static MoxObj maybeWrapForOpacity(MoxObj form, HSFixed opacity, HSAtom blendMode);
  static MoxObj maybeUnwrapFromOpacity(MoxObj form);

  // --- Images, of rows from the top without gaps ------------------------------------------------------------
  static MoxObj createRGBImageXObject(MoxDoc document, int32_t width, int32_t height, HSStream pixels);
  static MoxObj createGrayImageXObject(MoxDoc document, int32_t width, int32_t height, HSStream pixels);
  // Four bytes a pixel: alpha, red, green, blue. The null object when the stream ends too soon.
  static MoxObj createARGBImageXObject(MoxDoc document, int32_t width, int32_t height, HSStream pixels);
  // A form of the unit square that draws all whole images of the stream, one over the other.
  static MoxObj createLayeredARGBImageXObject(MoxDoc document, int32_t width, int32_t height, HSStream pixels);
  // A new page behind that one, as large as the form's box. The caller releases it.
  static PDPage createPDPageFromMoxApp(PDDoc document, int32_t after, MoxObj form);

 private:
  struct Paint {
    PDColorValue color{.space = kColorGray};
    HSAtom space = kNoAtom;  // the one that was named; kNoAtom: that of a device colour
    HSFixed opacity = kFixedOne;
    bool isInSpace = false;  // the stream paints with a colour of a named space, not with `color`

    bool isReal() const { return isInSpace || color.space != kColorNone; }
  };

  struct GStateRec {
    HSFixedMatrix matrix;
    HSFixedPoint point, subpathStart;
    HSFixed flatness = 0;
    int32_t lineCap = 0, lineJoin = 0;
    HSFixed lineWidth = kFixedOne, miterLimit = 10 * kFixedOne;
    _DashRec dash;
    Paint fill, stroke;
    HSAtom blendMode = Normal_K;

    HSFixed characterSpacing = 0, wordSpacing = 0, horizontalScaling = 100 * kFixedOne, leading = 0;
    HSAtom font = kNoAtom;
    HSFixed fontSize = INT32_MIN;     // none
    HSFixedMatrix textMatrix;         // at the beginning of the line
    bool textMatrixIsCurrent = true;  // nothing was shown since
    int32_t textRender = 0;
    HSFixed textRise = 0;
  };

  struct OpacityInfoRec {  // what was asked for, with the marks for "leave it"
    HSFixed fill, stroke;
    HSAtom blendMode;
  };

  static constexpr HSFixedRect kNoBox{.left = INT32_MAX, .top = INT32_MIN, .right = INT32_MIN, .bottom = INT32_MAX};

  void addOperator(std::string_view name);
  void addMatrix(const HSFixedMatrix& matrix);
  void changeNumber(HSFixed& current, HSFixed value, std::string_view name);
  void changeInt(int32_t& current, int32_t value, std::string_view name);
  void setColor(Paint& paint, const PDColorValue& color, HFPaint use);
  void setColorSpace(Paint& paint, HSAtom space, std::string_view name);
  void setColorN(Paint& paint, HSAtom pattern, std::span<const HSFixed> components, std::string_view plain,
                 std::string_view named);

  void goTo(HSFixedPoint point);
  void addCurve(std::initializer_list<HSFixedPoint> points, std::string_view name);
  void moveLine(HSFixed dx, HSFixed dy);
  void addShow(std::string_view name);
  void addMarkedContent(HSAtom tag, MoxObj properties, std::string_view plain, std::string_view described);
  void paint(std::string_view fill, std::string_view stroke, std::string_view both, bool closes = false);

  void showRun(const RichTextRun& run, const HSFixedMatrix& matrix);
  static void addMarkup(const RichTextRun& run, std::vector<_MarkupLine>& markup);
  void resetForComplexText();
  void catComplexText(HSText content);
  struct CloseContext {
    void operator()(ATSContext context) const { HavrTextServices::closeContext(context); }
  };

  std::string content_;
  GStateRec state_;
  std::vector<GStateRec> savedStates_;
  HSFixedRect box_ = kNoBox;
  bool boxIsDrawn_ = false;  // not only set
  HSFixed maxLineWidth_ = 0;
  bool inText_ = false;
  std::vector<ResourceRec> resources_;
  std::vector<OpacityInfoRec> opacities_;  // the one at index n is called Rn
  bool isGroup_ = false, isolated_ = false, knockout_ = false;
  std::unique_ptr<ATSContextRec, CloseContext> complexLayout_;
  MoxDoc complexDocument_;  // for which it was opened
};
