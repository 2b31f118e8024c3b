// Numbers, geometry, colours and dates as the texts of a comment's attributes. No locale has a say in them.
//
//   1.500000     10.000000,20.000000     10.000000,20.000000;30.000000,40.000000     #ff7f00 D:20260301093000+01'00'
//
// Reading never fails: what is no number is 0, and a list of the wrong length is empty.
#pragma once

#include <string>
#include <string_view>

#include "plugin/core/values/CAgg.h"

double getNumber(std::string_view text);
CAgg::Vector getVectorString(std::string_view text);
CAgg::Vector getPoint(std::string_view text);
CAgg::Vector getRect(std::string_view text);
CAgg::Vector getPointFromRect(std::string_view text);  // left and top
CAgg::Vector getQuads(std::string_view text);          // vectors of eight numbers
CAgg::Vector getPoints(std::string_view text);         // each as getPoint gives it

std::string setVectorString(const CAgg& numbers);  // also of a point, a rectangle or a quadrilateral
std::string setPoint(const CAgg& point);
std::string setQuads(const CAgg& quads);
std::string setPoints(const CAgg& points);  // without those that are none

// No colour is the empty text. Any other that is not "#rrggbb" leaves the colour as it is.
void getColor(PDColorValue& color, std::string_view text);
std::string setColor(PDColorValue color);

// Dates are written with their zone. No date (the year -1) is the empty text, and is also what an unreadable one
// becomes.
HSTimeRec getDate(std::string_view text);
std::string setDate(const HSTimeRec& time);
