import { MeshoptDecoder } from "meshoptimizer/meshopt_decoder_reference.js";
import * as THREE from "three";
import { RoomEnvironment } from "three/addons/environments/RoomEnvironment.js";
import { GLTFLoader } from "three/addons/loaders/GLTFLoader.js";
import { readInPage } from "./read-in-page.ts";

window.zumo.scene = {
  // A page may run neither WebAssembly nor workers, so the decoder is one of plain JavaScript.
  parse: (file) =>
    new GLTFLoader().setMeshoptDecoder(MeshoptDecoder).register(readInPage).parseAsync(file, ""),
  THREE,
  RoomEnvironment,
};
