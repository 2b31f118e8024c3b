// The script class "FSAnnotStore": a CReviewFolder for scripts, fit to be a document's "collabStore".
//
//   store = new FSAnnotStore({doc: this, cUser: "Ann", cDIPath: "/srv/review", cFS: "CHTTP"});   // cFS may be left out
//   store.init({bIgnoreUserAnnots: false});
//   store.sync({bUpdateStore: true, bUpdateDoc: true});   // false after an alert
//
// Only a script that the host allows to write there can make one.
#pragma once

void HQSFSAnnotStoreInit();  // for all script contexts to come
