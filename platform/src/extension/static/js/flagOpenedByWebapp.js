document.documentElement.dataset.openedByWebapp = 'true';
