import * as THREE from "three";
import { RoomEnvironment } from "three/addons/environments/RoomEnvironment.js";
import { GLTFLoader } from "three/addons/loaders/GLTFLoader.js";
import { readInPage } from "./read-in-page.ts";

window.zumo.scene = {
  parse: (file) => new GLTFLoader().register(readInPage).parseAsync(file, ""),
  THREE,
  RoomEnvironment,
};
