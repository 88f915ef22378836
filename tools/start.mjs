import { installPackages, installSystemPackages } from './install.mjs';

installPackages();
installSystemPackages();
