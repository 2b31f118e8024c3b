// The script class "Report": a CPDReport for scripts. docs/reports.md lists its members.
//
//   var report = new Report();
//   report.writeText("Approved");
//   report.open("Minutes");
//
// open, print, save and mail use it up. Only the console and batch runs may save, or print and mail without a dialog.
#pragma once

// Makes the class known to all scripts, present and future.
void HQSReportInit();
