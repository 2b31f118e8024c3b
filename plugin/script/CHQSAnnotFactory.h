// What every document offers scripts for its comments:
//
//   this.addAnnot({type: "Square", page: 0, rect: [100, 100, 200, 160], contents: "Check this figure"});
//   this.getAnnot(0, "name");  this.getAnnots({nPage: 0, nSortBy: 3});  this.selectedAnnots;
//   this.annotFilter = {Author: {Ann: true}};
#pragma once

#include "host/api/QSHFT.h"

// Adds them to the script object of a new document.
void HQSAnnotInit(QSObject document);
