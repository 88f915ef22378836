// Shows which file it was opened for.
document.documentElement.append(decodeURIComponent(location.search));
