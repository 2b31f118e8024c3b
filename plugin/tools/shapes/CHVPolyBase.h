// The tools that draw corner by corner, each also a handler of its comments: Polygon, Cloud and Polygon Line.
//
// The cloud has to start before the polygon: the handler that registers last serves all Polygon annotations.
#pragma once

void CHVPolygonCloudInit();
void CHVPolygonCloudTerm();
void CHVPolygonInit();
void CHVPolygonTerm();
void CHVPolyLineInit();
void CHVPolyLineTerm();
